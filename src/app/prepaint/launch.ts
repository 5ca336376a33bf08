/** Shows the launch screen of the phone app, once per run and for at most 8 seconds. */
import { attempt } from './readStored'

const SHOWN_KEY = 'velmorine-app-launch-shown'
const MAX_SHOWN_MS = 8_000

attempt(() => {
  const bridge = Reflect.get(window, 'Capacitor') as { isNativePlatform?: () => boolean } | undefined
  if (!bridge?.isNativePlatform?.()) return
  let wasShown = false
  attempt(() => {
    wasShown = sessionStorage.getItem(SHOWN_KEY) !== null
    sessionStorage.setItem(SHOWN_KEY, '1')
  })
  if (wasShown) return
  const { dataset } = document.documentElement
  dataset.appLaunch = 'visible'
  setTimeout(() => {
    if (dataset.appLaunch === 'visible') delete dataset.appLaunch
  }, MAX_SHOWN_MS)
})
