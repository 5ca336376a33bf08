/**
 * Songs that a reply has brought in this run; each begins by itself once. One that the device remembers from an earlier
 * run stays silent, although its card still says that it began.
 */
export const arrivedSongs = new Set<unknown>()
