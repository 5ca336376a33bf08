import { createElement, lazy, useEffect, useState, type ComponentType, type ReactNode } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

type Load<Props> = () => Promise<ComponentType<Props>>
type Draw<Props> = (props: Props) => ReactNode

/** A component whose code comes later. While it can't come, the page goes on with something else. */
export const lazyOrElse = <Props extends object>(load: Load<Props>, instead: Draw<Props> = () => null) =>
  lazy(async () => {
    try {
      return { default: await load() }
    } catch (failure) {
      appLogger.warn('[App] 组件加载失败', { error: failureText(failure) })
      return { default: untilItComes(load, instead) }
    }
  })

/** React keeps a failure for the whole run. This asks again when the server can be reached. */
function untilItComes<Props extends object>(load: Load<Props>, instead: Draw<Props>): ComponentType<Props> {
  let Arrived: ComponentType<Props> | undefined
  return function Late(props) {
    const [Shown, setShown] = useState(() => Arrived)
    useEffect(() => {
      if (Shown) return undefined
      const ask = () =>
        void load().then(
          (Part) => {
            Arrived = Part
            setShown(() => Part)
          },
          () => undefined,
        )
      // The server may have returned before this listened.
      if (networkStatusMonitor.get().state === 'online') ask()
      return whenServerReturns(ask)
    }, [Shown])
    return createElement<Props>(Shown ?? instead, props)
  }
}
