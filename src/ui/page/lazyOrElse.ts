import { lazy, type ComponentType, type ReactNode } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

/** A component whose code comes later. When it can't come, the page goes on with something else. */
export const lazyOrElse = <Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  instead: (props: Props) => ReactNode = () => null,
) =>
  lazy(async () => ({
    default: await load().catch((failure: unknown): ComponentType<Props> => {
      appLogger.warn('[App] 组件加载失败', { error: failureText(failure) })
      return instead
    }),
  }))
