/**
 * Where the maker's own services answer. None of them exists yet: names below `.example` belong to nobody, so a
 * request fails instead of telling a stranger who is streaming. Put the real names here.
 */
export const WEB_SITE_URL = 'https://zintra.example'
export const DOWNLOAD_HOST = 'download.zintra.example'
export const BACKEND_URL = 'https://backend.zintra.example'
/** The invite to the Discord community that is used when the web site names none. */
export const COMMUNITY_INVITE_URL = 'https://invite.zintra.example'

export const UPDATE_FEED_URL = `https://${DOWNLOAD_HOST}/updates`

export const isPlaceholder = (address: string | URL) => new URL(address).hostname.endsWith('.example')
