/** Shows how the home page looked when it was left, until the app has drawn it anew. */
import { readLastPicture } from '@/shell/launch/lastPicture'
import { attempt } from './readStored'

const LONGEST_MS = 8_000

attempt(() => {
  const html = location.pathname === '/' && readLastPicture()
  if (!html) return
  const picture = document.createElement('div')
  picture.id = 'last-picture'
  picture.inert = true
  picture.setAttribute('aria-hidden', 'true')
  picture.innerHTML = html
  document.body.append(picture)
  for (const element of picture.querySelectorAll<HTMLElement>('[data-scrolled]'))
    element.scrollTop = Number(element.dataset.scrolled)
  setTimeout(() => picture.remove(), LONGEST_MS)
})
