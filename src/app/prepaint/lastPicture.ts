/** Shows the home page as the user left it, until the app has rendered it again. */
import type { AuthSessionRecord } from '@/auth/sessionRecord'
import { opensSession } from '@/auth/sessionStatus'
import { lostEntries } from '@/core/storage/durableStore'
import { readLastPicture } from '@/shell/launch/lastPicture'
import { attempt } from './readStored'

const LONGEST_MS = 8_000

const draw = () => {
  const session = JSON.parse(localStorage.getItem('auth_session') ?? 'null') as AuthSessionRecord | null
  // Without a session the login page comes next, and the last conversation must not be readable before it.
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

// After the lost storage entries are restored, as one of them may be a sign-out.
attempt(() => void lostEntries().inTime.then(() => attempt(draw)))
