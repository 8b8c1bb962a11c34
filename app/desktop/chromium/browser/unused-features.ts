/**
 * Parts of the browser that nobody sees in our windows. Left on, they start processes and load pages of their
 * own for every profile, such as the address bar's suggestions: more work than our own pages make.
 */
export const UNUSED_FEATURES = [
  'InitialWebUI',
  'PreloadTopChromeWebUI',
  // Two live pages in one process could be neither measured nor replaced apart.
  'ProcessPerSiteUpToMainFrameThreshold',
  'SpareRendererForSitePerProcess',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'WebUIOmniboxPopup',
  'WebUIReloadButton',
  // Edge would ask the streamer for a Microsoft account first.
  'msForceBrowserSignIn',
]
