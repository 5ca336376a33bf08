import { definitionsFor, findLinkDefinitions, readDefinitions, removeLinkDefinitions } from '@/markdown/linkDefinitions'
import { markdownBlocks } from '@/markdown/splitMarkdown'

/** The approximate length of a piece. Rendering one must not block the page. */
const PIECE_CHARS = 10_000

/** Splits a long text into pieces of whole blocks, each with the link definitions that it uses. */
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
