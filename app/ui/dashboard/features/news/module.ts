import './news.css'
import type { DashboardModule } from '../../frame/module.ts'
import { AnnouncementBanner } from './announcement-banner.tsx'
import { ArticleRotator } from './article-rotator.tsx'
import { CommunityCard } from './community-card.tsx'

export const news: DashboardModule = {
  sections: [
    { place: 'home/rail', order: -1, View: AnnouncementBanner },
    { place: 'home/rail', View: CommunityCard },
    { place: 'home/rail', order: 1, View: ArticleRotator },
  ],
}
