/**
 * `[[card:…]]` and `[[ui:…]]` are placeholders for cards and blocks that this server has made. They are removed from
 * every text that a model gets or writes. The pattern limits their length: otherwise, a text with a thousand unfinished
 * placeholders would be searched to its end for each of them.
 */
const PLACEHOLDER = /\[\[(?:card|ui):[\w:-]{0,99}\]\]/g
const BEGUN = /!$|!?\[(?:\[(?:[a-z]{0,4}|(?:card|ui):[\w:-]{0,99}\]?))?$/

// A placeholder is replaced by a space. Without it, the text before and after the placeholder could form another one.
export const withoutPlaceholders = (text: string): string => text.replace(PLACEHOLDER, ' ')
/**
 * Turns pictures into links, because the app loads pictures without asking: a manipulated file could make a model write
 * the user's records into the address of a picture.
 */
export const picturesAsLinks = (text: string): string => text.replaceAll('![', '! [')
export const placeholdersIn = (text: string): string => (text.match(PLACEHOLDER) ?? []).join('\n\n')

/**
 * Removes placeholders from a text that arrives in pieces. `add` returns what can be shown already, and holds back what
 * may be the beginning of a placeholder.
 */
export function placeholderFilter() {
  let held = ''
  return {
    add(piece: string): string {
      const text = withoutPlaceholders(held + piece)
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
