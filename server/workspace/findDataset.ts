/** Finds datasets and fields by the names that people and models use for them. */
import { parseFieldLabel } from '../../src/workspace/spec/parseFieldLabel.ts'
import type { Dataset, Field, Spec } from './types.ts'

/** The pages that show only this dataset. */
const pagesOf = ({ pages }: Spec, { id }: Dataset) =>
  pages.filter(({ blocks }) => {
    const shown = blocks.flatMap(({ datasetId }) => datasetId ?? [])
    return shown.length && shown.every((each) => each === id)
  })

/**
 * All names of a dataset: its own, and those of its pages. The last name is the clearest: on the page 跑步, the dataset
 * may just be called 记录.
 */
export const namesOf = (spec: Spec, dataset: Dataset): string[] => [
  dataset.label,
  ...pagesOf(spec, dataset).map(({ label }) => label),
]
export const mainNameOf = (spec: Spec, dataset: Dataset): string => namesOf(spec, dataset).at(-1)!

/** The page on which the user finds the records: if possible, one that shows nothing else. */
export const pageOf = (spec: Spec, dataset: Dataset) =>
  pagesOf(spec, dataset).at(-1) ??
  spec.pages.find(({ blocks }) => blocks.some(({ datasetId }) => datasetId === dataset.id))

export const findDataset = (spec: Spec, name: string): Dataset | undefined =>
  spec.datasets.find(({ id, label }) => id === name || label === name) ??
  spec.datasets.find((dataset) => namesOf(spec, dataset).includes(name))

/** The unit in the label may be missing: 奶量 means 奶量（mL）. */
export const findField = ({ fields }: Dataset, name: string): Field | undefined =>
  fields.find(({ id, label }) => id === name || label === name || parseFieldLabel(label).name === name)

/** Whether 小汐 fills in the field with the day or time of the record. */
export const isOfMoment = ({ type, label }: Field): boolean =>
  type === 'datetime' || (type === 'date' && label === '日期')

const MAX_CHARACTERS = 1000

/** What can be recorded in the workspace, for a model: - 喂养：方式（配方奶/亲喂）、奶量（mL） */
export const describeDatasets = (spec: Spec): string =>
  spec.datasets
    .map((dataset) => {
      const names = dataset.fields
        .filter((field) => !isOfMoment(field))
        .map((field) => field.label + (field.options ? `（${field.options.join('/')}）` : ''))
      return `- ${mainNameOf(spec, dataset)}：${names.join('、')}`
    })
    .join('\n')
    .slice(0, MAX_CHARACTERS)
