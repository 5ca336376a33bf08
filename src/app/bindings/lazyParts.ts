import { createElement, type ComponentType } from 'react'
import { CardMissing } from '@/chat/cards/CardMissing'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { latePage } from '@/shell/errors/latePage'
import { SegmentMissing } from '@/shell/errors/PageMissing'
import { lazyOrElse } from '@/ui/page/lazyOrElse'

/** Bring the pages' code ahead of use, in the order in which the pages are named. */
export const PAGE_PRELOADS: (() => Promise<unknown>)[] = []

/** A page whose code comes when it is first opened, or while nothing else goes on. */
export function page<Name extends string>(load: () => Promise<Record<Name, ComponentType>>, name: Name): ComponentType {
  const { Page, preload } = latePage(async () => (await load())[name])
  PAGE_PRELOADS.push(preload)
  return Page
}

/** A small part of a page; when its code can't come, only the part is missing. */
export const part = <Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
): ComponentType<Props> => lazyOrElse<Props>(async () => (await load())[name])

/** A card of the chat. Its code comes ahead of use too: without a link the conversation shows its cards all the same. */
export function card<Name extends string, Props extends ChatCardProps>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
): ComponentType<ChatCardProps> {
  PAGE_PRELOADS.push(load)
  // Here alone the server is taken at its word, that a card of this kind has the fields of its record.
  return lazyOrElse(async () => (await load())[name] as ComponentType<ChatCardProps>, CardMissing)
}

/**
 * A segment of a main page, or a record in the detail pane. It comes before all pages: first opened without a link, it
 * would stay empty for the whole run.
 */
export function segment<Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
): ComponentType<Props> {
  PAGE_PRELOADS.unshift(load)
  return lazyOrElse<Props>(
    async () => (await load())[name],
    () => createElement(SegmentMissing),
  )
}
