/** Shows how the home page looked when it was left, until the app has drawn it anew. */
import type { AuthSessionRecord } from '@/auth/sessionRecord'
import { opensSession } from '@/auth/sessionStatus'
import { lostEntries } from '@/core/storage/lastingStore'
import { readLastPicture } from '@/shell/launch/lastPicture'
import { attempt } from './readStored'

const LONGEST_MS = 8_000

const draw = () => {
  const session = JSON.parse(localStorage.getItem('auth_session') ?? 'null') as AuthSessionRecord | null
  // Else the login page comes next, and the last conversation must not be read before it.
  const html = location.pathname === '/' && session && opensSession(session) && readLastPicture(session.user.id)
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
}

// A sign-out just before the browser was killed is forgotten until then.
attempt(() => void lostEntries().inTime.then(() => attempt(draw)))
