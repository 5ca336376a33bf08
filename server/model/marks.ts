/**
 * Marks within a text stand for cards and blocks that this server has made. A model neither reads nor writes any. Their
 * length has a limit: with a model that begins a thousand of them, each would be searched to the end of the text.
 */
const MARK = /\[\[(?:card|ui):[\w:-]{0,99}\]\]/g
const BEGUN = /!$|!?\[(?:\[(?:[a-z]{0,4}|(?:card|ui):[\w:-]{0,99}\]?))?$/

// Without the blank, what stood around one mark could become another.
export const withoutMarks = (text: string): string => text.replace(MARK, ' ')
/** A picture is fetched unasked: a file that gives a model orders could have it send records away in the address. */
export const picturesAsLinks = (text: string): string => text.replaceAll('![', '! [')
export const marksIn = (text: string): string => (text.match(MARK) ?? []).join('\n\n')

/** For a text that comes in pieces: gives back what can be said of it by now. */
export function markFilter() {
  let held = ''
  return {
    add(piece: string): string {
      const text = withoutMarks(held + piece)
      const at = text.search(BEGUN)
      held = at < 0 ? '' : text.slice(at)
      return at < 0 ? text : text.slice(0, at)
    },
    end(): string {
      const rest = held.replace(/^\[\[(?:card|ui):/, '')
      held = ''
      return rest
    },
  }
}
