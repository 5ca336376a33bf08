import { definitionsFor, findLinkDefinitions, readDefinitions, removeLinkDefinitions } from '@/markdown/linkDefinitions'
import { markdownBlocks } from '@/markdown/splitMarkdown'

/** About so long: what is drawn at once must not hold up the page. */
const PIECE_CHARS = 10_000

/** A long text in stretches of whole blocks, each with the addresses that its links name. */
export function markdownPieces(text: string): string[] {
  const pieces: string[] = []
  let piece = ''
  for (const block of markdownBlocks(text)) {
    if (piece && piece.length + block.length > PIECE_CHARS) {
      pieces.push(piece)
      piece = ''
    }
    piece += block
  }
  if (piece) pieces.push(piece)
  const definitions = findLinkDefinitions(text)
  return pieces.map((stretch) => {
    const each = removeLinkDefinitions(stretch, definitions)
    const named = readDefinitions(definitionsFor(each, definitions))
    return [each, ...named.map(({ label, href }) => `[${label}]: ${href}`)].join('\n\n')
  })
}
