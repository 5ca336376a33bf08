/** The viewer's sheets are drawn above it, in the same dark colours. */
export const ROOM_PALETTE = 'purple'
export const ROOM_SHEET = { palette: ROOM_PALETTE, layerClassName: 'z-command' }
