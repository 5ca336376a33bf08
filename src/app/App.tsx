import { lazy, Suspense } from 'react'

const HomePage = lazy(async () => ({ default: (await import('@/home/HomePage')).HomePage }))

export function App() {
  return (
    <Suspense>
      <HomePage />
    </Suspense>
  )
}
