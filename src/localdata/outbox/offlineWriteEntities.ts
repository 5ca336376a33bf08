import { appLogger } from '@/core/log/appLogger'
import type { OutboxItem } from '../db'

export type SendOutboxItem = (item: OutboxItem) => Promise<unknown>

export interface OutboxSender {
  send: SendOutboxItem
}

const senders = new Map<string, SendOutboxItem>()

/** Registers how the queued writes of an entity are sent. Later registrations for the same entity are ignored. */
export function registerOfflineWriteEntity(entity: string, createSender: () => SendOutboxItem): void {
  if (!senders.has(entity)) senders.set(entity, createSender())
}

export const createOfflineWriteSender = (): OutboxSender => ({
  async send(item) {
    const send = senders.get(item.entity)
    if (send) return send(item)
    appLogger.error('[Outbox] 未注册的离线写实体，转入死信', { entity: item.entity })
    throw new Error(`未注册的离线写实体：${item.entity}`)
  },
})
