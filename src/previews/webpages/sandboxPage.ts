import { PRESS_REPORTER } from './focusGuard'

/**
 * Handles the links of the page. For a link to a part of the page, the browser would load the app itself into the
 * frame, so this script scrolls there instead. Links to other pages do nothing. `document.write` removes all listeners,
 * so the listener is added again after it.
 */
const FOLLOW_LINKS = `<script>(function () {
  function follow(event) {
    var link = event.target.closest && event.target.closest('a[href], area[href]')
    var address = link && link.getAttribute('href').trim()
    if (!link || event.defaultPrevented || /^javascript:/i.test(address)) return
    event.preventDefault()
    if (address[0] !== '#') return
    var name = address.slice(1)
    try { name = decodeURIComponent(name) } catch (_) {}
    var place = document.getElementById(name) || document.getElementsByName(name)[0]
    if (place) place.scrollIntoView()
    else if (!name || name === 'top') scrollTo(0, 0)
  }
  function listen() { addEventListener('click', follow) }
  ;['open', 'write', 'writeln'].forEach(function (name) {
    var own = Document.prototype[name]
    Document.prototype[name] = function () {
      var answer = own.apply(this, arguments)
      listen()
      return answer
    }
  })
  listen()
})()</script>`

/** Inserts the script after the doctype. Before it, the script would put the browser into quirks mode. */
const withFollowing = (html: string): string =>
  html.replace(/^\s*(?:<!--[\s\S]*?-->\s*)*(?:<!doctype[^>]*>)?/i, (start) => start + FOLLOW_LINKS)

const asAttribute = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;')

/**
 * Creates the document for the iframe of a foreign page. The page itself is in a second iframe, and the policy of the
 * outer document forbids loading another site there. Otherwise a script could navigate to a site that asks for a
 * password under the app's header. The `base` hides the app's full URL from the page, because this URL may contain
 * search terms or sign-in data. The page's title isn't part of the document: otherwise renaming the page would load it
 * again, and what the user has typed into it would be lost.
 */
export function sandboxPage(html: string, sandbox: string): string {
  return `<!doctype html>
<base href="/">
<meta http-equiv="Content-Security-Policy" content="frame-src 'none'">
<style>html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0; overflow: hidden }</style>
${PRESS_REPORTER}
<iframe title="网页内容" sandbox="${sandbox}" referrerpolicy="no-referrer" srcdoc="${asAttribute(withFollowing(html))}"></iframe>`
}
