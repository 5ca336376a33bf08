/** Functions that create the fields, datasets and blocks of a workspace. */
import type { Block, Dataset, Field } from './types.ts'

const fieldOf =
  (type: Field['type']) =>
  (id: string, label: string): Field => ({ id, label, type })

/** `usual` has words that are often written there. 小汐 recognises such records by them. */
export const text = (id: string, label: string, usual?: string[]): Field => ({
  id,
  label,
  type: 'text',
  ...(usual && { options: usual }),
})
export const number = fieldOf('number')
export const flag = fieldOf('boolean')
export const date = fieldOf('date')
export const datetime = fieldOf('datetime')
export const status = (id: string, label: string, options: string[]): Field => ({ id, label, type: 'status', options })

export const dataset = (id: string, label: string, fields: Field[]): Dataset => ({ id, label, fields })

/**
 * A list or board with the records of a dataset. Its id ends with `_list` even for a board: the app recognises some
 * templates by these ids, and shows them in their own design.
 */
export const ownList = (datasetId: string, title: string, type = 'list'): Block => ({
  id: `${datasetId}_list`,
  title,
  type,
  datasetId,
})

export const block = (type: string, datasetId: string, title: string): Block => ({
  id: `${datasetId}_${type}`,
  title,
  type,
  datasetId,
})
