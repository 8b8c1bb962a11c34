import './not-available.css'
import { isPreview } from '../shared/page-mode.ts'

/**
 * On a show this page is invisible: a browser source has no pointer over it. Whoever sets the source up sees the
 * message, in a preview at once and in a browser tab as soon as the pointer moves over the page.
 */
document.body.classList.toggle('is-preview', isPreview)
