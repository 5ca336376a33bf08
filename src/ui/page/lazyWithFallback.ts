import { createElement, lazy, useEffect, useState, type ComponentType, type ReactNode } from 'react'
import { retryUntilSuccess } from '@/core/link/retryUntilSuccess'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

type Load<Props> = () => Promise<ComponentType<Props>>
type Draw<Props> = (props: Props) => ReactNode

/** Like React's `lazy`, but if the code can't be loaded, it renders `instead` and tries again later. */
export const lazyWithFallback = <Props extends object>(load: Load<Props>, instead: Draw<Props> = () => null) =>
  lazy(async () => {
    try {
      return { default: await load() }
    } catch (failure) {
      appLogger.warn('[App] 组件加载失败', { error: failureText(failure) })
      return { default: retryUntilLoaded(load, instead) }
    }
  })

/** React's `lazy` keeps a failure until the page is reloaded. This component tries again until the code is loaded. */
function retryUntilLoaded<Props extends object>(load: Load<Props>, instead: Draw<Props>): ComponentType<Props> {
  let Loaded: ComponentType<Props> | undefined
  return function Late(props) {
    const [Shown, setShown] = useState(() => Loaded)
    useEffect(() => {
      if (Shown) return undefined
      return retryUntilSuccess(async () => {
        Loaded = await load()
        setShown(() => Loaded)
      })
    }, [Shown])
    return createElement<Props>(Shown ?? instead, props)
  }
}
