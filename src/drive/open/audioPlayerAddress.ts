export function audioPlayerAddress(fileId: string, isPrivate = false): string {
  const query = new URLSearchParams({ fileId, autoPlay: '1' })
  if (isPrivate) query.set('vault', '1')
  return `/audio-player?${query.toString()}`
}
