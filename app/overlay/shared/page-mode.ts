const query = new URLSearchParams(location.search)

/** The page stands in a customize window. */
export const isCustomize = query.has('customize')

/** The page stands in one of our windows, a customize window included, and not on a show. */
export const isPreview = query.has('preview') || isCustomize

/** For pages on which a bare `?preview` still shows the live room, only on the dark backdrop. */
export const wantsDemo = query.get('preview') === '1' || isCustomize

/** A source outside the picture makes no sound: the same overlay in two scenes would be heard twice. */
export const isOutOfSight = () => document.hidden
