import { useEffect, useEffectEvent } from 'react'
import { registerBackInterceptor, type BackHandler } from './BackInterceptorStack'

/** Registers a handler for the back action while the component is mounted. The latest `handler` is always used. */
export function useBackInterceptor(handler: BackHandler): void {
  const onBack = useEffectEvent(handler)
  useEffect(() => registerBackInterceptor(() => onBack()), [])
}
