import { useEffect, useEffectEvent, useState, type ComponentType } from 'react'
import { hasNewRelease } from '@/core/link/newRelease'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { earlyToast } from './earlyToast'
import { offerReload } from './offerReload'

/**
 * A sheet whose code is loaded when it is opened, or earlier by `preload`. If loading fails, the sheet closes with a
 * message, and the user can try again.
 */
export function lazySheet<Props extends { onClose: () => void }>(load: () => Promise<ComponentType<Props>>) {
  let Loaded: ComponentType<Props> | undefined
  const fetchSheet = async () => (Loaded ??= await load())

  function LateSheet(props: Props) {
    const [Sheet, setSheet] = useState(() => Loaded)
    const giveUp = useEffectEvent((failure: unknown) => {
      appLogger.warn('[App] 组件加载失败', { error: failureText(failure) })
      props.onClose()
      void hasNewRelease()
        .catch(() => false)
        .then((isNew) => (isNew ? offerReload() : earlyToast.error('暂时打不开，请检查网络后重试')))
    })
    useEffect(() => {
      let isOpen = true
      fetchSheet().then(
        (component) => isOpen && setSheet(() => component),
        (failure: unknown) => isOpen && giveUp(failure),
      )
      return () => {
        isOpen = false
      }
    }, [])
    return Sheet && <Sheet {...props} />
  }
  const preload = () => void fetchSheet().catch(() => undefined)
  return Object.assign(LateSheet, { preload })
}
