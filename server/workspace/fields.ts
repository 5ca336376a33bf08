/** Short functions for the datasets and blocks of the templates. */
import type { Block, Dataset, Field } from './types.ts'

const fieldOf =
  (type: Field['type']) =>
  (id: string, label: string): Field => ({ id, label, type })

export const text = fieldOf('text')
export const number = fieldOf('number')
export const flag = fieldOf('boolean')
export const date = fieldOf('date')
export const datetime = fieldOf('datetime')
export const status = (id: string, label: string, options: string[]): Field => ({ id, label, type: 'status', options })

export const dataset = (id: string, label: string, fields: Field[]): Dataset => ({ id, label, fields })

/**
 * A list with the id `<datasetId>_list`. If the page has the same id as the dataset, the app recognises the template by
 * this list, and shows the template's own design.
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
