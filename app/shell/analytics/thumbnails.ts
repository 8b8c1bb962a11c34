import type { EncodeThumbnail } from '#core/analytics/thumbnails.ts'
import { dashboardEvents, getDashboard } from '../windows/dashboard-window.ts'
import { createPicturePage } from './picture-page.ts'
import { createThumbnailEncoder } from './thumbnail-encoder.ts'

/** The application ends with its last window, so the hidden one never outlives the dashboard. */
export function connectThumbnailEncoder(): EncodeThumbnail {
  const page = createPicturePage()
  dashboardEvents.on('closed', page.close)
  return createThumbnailEncoder(async script => {
    if (!getDashboard()) throw new Error('The dashboard is closed.')
    return page.run(script)
  })
}
