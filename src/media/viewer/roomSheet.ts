/** Sheets of the viewer lie above it and belong to the same dark room. */
export const ROOM_PALETTE = 'purple'
export const ROOM_SHEET = { palette: ROOM_PALETTE, layerClassName: 'z-command' }
