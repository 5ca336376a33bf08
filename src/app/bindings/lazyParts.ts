import { lazy, type ComponentType } from 'react'
import { lazyOrElse } from '@/ui/page/lazyOrElse'

/** A page whose code comes when it is first opened. When it can't come, the page's error view says so. */
export const page = <Name extends string>(load: () => Promise<Record<Name, ComponentType>>, name: Name) =>
  lazy(async () => ({ default: (await load())[name] }))

/** A small part of a page; when its code can't come, only the part is missing. */
export const part = <Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
): ComponentType<Props> => lazyOrElse<Props>(async () => (await load())[name])
