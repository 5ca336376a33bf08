import { App } from '@capacitor/app'

/** Calls `resume` whenever the phone brings the app to the foreground. Returns a function that stops it. */
export function onAppResume(resume: () => void): () => void {
  const listener = App.addListener('appStateChange', ({ isActive }) => {
    if (isActive) resume()
  })
  listener.catch(() => undefined)
  return () => {
    listener.then((handle) => handle.remove()).catch(() => undefined)
  }
}
