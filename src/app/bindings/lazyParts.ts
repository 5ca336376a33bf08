import { createElement, type ComponentType } from 'react'
import { CardMissing } from '@/chat/cards/CardMissing'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { lazyPage } from '@/shell/errors/lazyPage'
import { SegmentMissing } from '@/shell/errors/PageMissing'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'

/** Functions that load code before it is needed. They are called in this order. */
export const PAGE_PRELOADS: (() => Promise<unknown>)[] = []

/** A page whose code is loaded when the page is first opened, or earlier while the app is idle. */
export function page<Name extends string>(load: () => Promise<Record<Name, ComponentType>>, name: Name): ComponentType {
  const { Page, preload } = lazyPage(async () => (await load())[name])
  PAGE_PRELOADS.push(preload)
  return Page
}

/** A small part of a page. If its code can't be loaded, only this part is missing. */
export const part = <Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
): ComponentType<Props> => lazyWithFallback<Props>(async () => (await load())[name])

/** A card in the chat. Its code is loaded in advance, so that conversations show their cards offline, too. */
export function card<Name extends string, Props extends ChatCardProps>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
): ComponentType<ChatCardProps> {
  PAGE_PRELOADS.push(load)
  // This cast trusts the server to send the fields that this type of card needs. Nothing checks them.
  return lazyWithFallback(async () => (await load())[name] as ComponentType<ChatCardProps>, CardMissing)
}

/**
 * A tab of a main page, or a record in the detail pane. Its code is preloaded before the code of whole pages. If it
 * were first requested offline, the tab or pane would stay empty until the next start.
 */
export function segment<Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
): ComponentType<Props> {
  PAGE_PRELOADS.unshift(load)
  return lazyWithFallback<Props>(
    async () => (await load())[name],
    () => createElement(SegmentMissing),
  )
}
