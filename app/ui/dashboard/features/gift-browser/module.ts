import type { DashboardModule } from '../../frame/module.ts'
import { GiftBrowserPanel } from './gift-browser.tsx'

export const giftBrowser: DashboardModule = { panels: { giftbrowser: GiftBrowserPanel } }
