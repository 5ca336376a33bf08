import { navigate } from 'wouter/use-browser-location'

export interface AppRouter {
  push: (path: string) => void
  replace: (path: string) => void
  back: () => void
}

/** Navigates from anywhere, also outside of components. All components that read the location are updated. */
export const appRouter: AppRouter = {
  push: (path) => navigate(path),
  replace: (path) => navigate(path, { replace: true }),
  back: () => window.history.back(),
}
