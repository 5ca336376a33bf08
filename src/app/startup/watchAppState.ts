import { App } from '@capacitor/app'

/** Calls back each time the phone brings the app to the front; gives back how to stop. */
export function onAppResume(resume: () => void): () => void {
  const listener = App.addListener('appStateChange', ({ isActive }) => {
    if (isActive) resume()
  })
  listener.catch(() => undefined)
  return () => {
    listener.then((handle) => handle.remove()).catch(() => undefined)
  }
}
