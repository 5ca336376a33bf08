/** Shows the home page as the user left it, until the app has rendered it again. */
import type { AuthSessionRecord } from '@/auth/sessionRecord'
import { opensSession } from '@/auth/sessionStatus'
import { lostEntries } from '@/core/storage/durableStore'
import { readHomeSnapshot } from '@/shell/launch/homeSnapshot'
import { attempt } from './readStored'

const MAX_SHOWN_MS = 8_000

const draw = () => {
  const session = JSON.parse(localStorage.getItem('auth_session') ?? 'null') as AuthSessionRecord | null
  // Without a valid session, the login page opens next, so the last conversation must not be shown.
  const html = location.pathname === '/' && session && opensSession(session) && readHomeSnapshot(session.user.id)
  if (!html) return
  const snapshot = document.createElement('div')
  snapshot.id = 'home-snapshot'
  snapshot.inert = true
  snapshot.setAttribute('aria-hidden', 'true')
  snapshot.innerHTML = html
  document.body.append(snapshot)
  for (const element of snapshot.querySelectorAll<HTMLElement>('[data-scrolled]'))
    element.scrollTop = Number(element.dataset.scrolled)
  setTimeout(() => snapshot.remove(), MAX_SHOWN_MS)
}

// If the browser was killed just after a sign-out, localStorage still contains the session. `lostEntries` corrects this
// first. Otherwise the conversation would be shown to whoever opens the app next.
attempt(() => void lostEntries().inTime.then(() => attempt(draw)))
