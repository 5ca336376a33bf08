import { navigate } from 'wouter/use-browser-location'

export interface AppRouter {
  push: (path: string) => void
  replace: (path: string) => void
  back: () => void
}

/** Moves between pages from anywhere, also outside of components. Every reader of the address follows. */
export const appRouter: AppRouter = {
  push: (path) => navigate(path),
  replace: (path) => navigate(path, { replace: true }),
  back: () => window.history.back(),
}
