/** The chunk that marks an animation comes before the pictures, after colours and notes. */
const SEARCHED_BYTES = 65_536
const MARKS: Record<string, string> = { 'image/webp': 'ANIM', 'image/png': 'acTL' }

/** Drawn anew, such a picture would stand still. */
export async function isAnimated(picture: Blob): Promise<boolean> {
  const mark = MARKS[picture.type]
  if (!mark) return picture.type === 'image/gif'
  return (await picture.slice(0, SEARCHED_BYTES).text()).includes(mark)
}
