import { Suspense } from 'react'
import { useAuth } from '@/auth/useAuth'
import { FEATURES } from '../bindings/features'

const HOSTS = FEATURES.flatMap(({ hosts = [] }) => hosts)

/** The features' components that are rendered over every page of a signed-in user. */
export function FeatureHosts() {
  const userId = useAuth().user?.id
  return (
    userId && (
      <Suspense key={userId}>
        {HOSTS.map((Host, at) => (
          <Host key={at} />
        ))}
      </Suspense>
    )
  )
}
