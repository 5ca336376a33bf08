import { createElement, lazy, useEffect, useState, type ComponentType, type ReactNode } from 'react'
import { untilItArrives } from '@/core/link/untilItArrives'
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

/** React keeps a failure for the whole run. This asks again. */
function untilItComes<Props extends object>(load: Load<Props>, instead: Draw<Props>): ComponentType<Props> {
  let Arrived: ComponentType<Props> | undefined
  return function Late(props) {
    const [Shown, setShown] = useState(() => Arrived)
    useEffect(() => {
      if (Shown) return undefined
      return untilItArrives(async () => {
        Arrived = await load()
        setShown(() => Arrived)
      })
    }, [Shown])
    return createElement<Props>(Shown ?? instead, props)
  }
}
