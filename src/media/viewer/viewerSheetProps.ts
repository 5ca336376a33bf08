/** The viewer's sheets are drawn above it, in the same dark colours. */
export const VIEWER_PALETTE = 'purple'
export const VIEWER_SHEET_PROPS = { palette: VIEWER_PALETTE, layerClassName: 'z-command' }
