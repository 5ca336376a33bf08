import { PRESS_REPORTER } from './focusGuard'

/**
 * Follows links within the page by scrolling: there the browser would load the app itself into the frame. Links that
 * lead elsewhere do nothing. `document.write` throws every listener away, so it is set anew after each.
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

/** Behind the doctype: before it, the browser would draw the page by the rules of thirty years ago. */
const withFollowing = (html: string): string =>
  html.replace(/^\s*(?:<!--[\s\S]*?-->\s*)*(?:<!doctype[^>]*>)?/i, (start) => start + FOLLOW_LINKS)

const asAttribute = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;')

/**
 * A document for the frame of a foreign page. The page stands in a second frame within it, whose policy loads no other
 * site: a script could otherwise lead its own frame to one, which would then ask for a password under the app's header.
 * Without a base of its own it would also read the app's whole address, with what is looked for or signed in with there.
 */
export function cagePage(html: string, { title, sandbox }: { title: string; sandbox: string }): string {
  return `<!doctype html>
<base href="/">
<meta http-equiv="Content-Security-Policy" content="frame-src 'none'">
<style>html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0; overflow: hidden }</style>
${PRESS_REPORTER}
<iframe title="${asAttribute(title)}" sandbox="${sandbox}" referrerpolicy="no-referrer" srcdoc="${asAttribute(withFollowing(html))}"></iframe>`
}
