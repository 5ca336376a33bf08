import { useEffect, useEffectEvent } from 'react'
import { registerBackInterceptor, type BackHandler } from './BackInterceptorStack'

/** Takes part in the back action while the component is there, always with its latest handler. */
export function useBackInterceptor(handler: BackHandler): void {
  const onBack = useEffectEvent(handler)
  useEffect(() => registerBackInterceptor(() => onBack()), [])
}
