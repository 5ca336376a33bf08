export const OPEN_COMMAND_PALETTE_EVENT = 'velmorine:open-command-palette'
