/**
 * Ids of the songs that replies have brought since the app was loaded. Each starts to play automatically once. Songs in
 * messages from the local cache are not in this set, so they don't start again after a reload.
 */
export const arrivedSongs = new Set<unknown>()
