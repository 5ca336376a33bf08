/** The letters that mark an animation are near the beginning of the file, so only this part is searched. */
const SEARCHED_BYTES = 65_536
const MARKS: Record<string, string> = { 'image/webp': 'ANIM', 'image/png': 'acTL' }

/** Whether a picture is animated. Compression would keep only one frame of it. */
export async function isAnimated(picture: Blob): Promise<boolean> {
  const mark = MARKS[picture.type]
  if (!mark) return picture.type === 'image/gif'
  return (await picture.slice(0, SEARCHED_BYTES).text()).includes(mark)
}
