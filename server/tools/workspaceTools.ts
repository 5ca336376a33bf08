/** Adds records to the user's own workspace. */
import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import { parseFieldLabel } from '../../src/workspace/spec/parseFieldLabel.ts'
import { quoted } from '../assistant/wording.ts'
import { badRequest } from '../http/errors.ts'
import type { Fields } from '../storage/RecordStore.ts'
import { userClock } from '../userClock.ts'
import { createRecord, describeRecord, listRecords, removeRecord, updateRecord } from '../workspace/datasetRecords.ts'
import { describeDatasets, findDataset, findField, isOfMoment, mainNameOf, pageOf } from '../workspace/findDataset.ts'
import type { Dataset, Field } from '../workspace/types.ts'
import { liveVersion } from '../workspace/versions.ts'
import { day, time, words } from './fields.ts'
import { nameOfDay } from './nameOfDay.ts'
import { tool } from './Tool.ts'

/** Converts a value to the type of its field: 120 毫升 becomes 120. */
function convert({ type }: Field, value: string | number | boolean): unknown {
  if (type === 'number') return Number.parseFloat(String(value))
  return type === 'boolean' ? /^(?:true|是|1)$/i.test(String(value)) : String(value)
}

/** The content of a record in words: 「配方奶」，奶量 120 mL */
const contentOf = ({ fields }: Dataset, values: Fields): string =>
  fields
    .filter((field) => field.id in values && !isOfMoment(field))
    .map(({ id, label, type }) => {
      const { name, unit = '' } = parseFieldLabel(label)
      if (type === 'boolean') return values[id] ? label : `没有${label}`
      return type === 'number' ? `${name} ${String(values[id])} ${unit}`.trim() : quoted(String(values[id]))
    })
    .join('，')

export const addWorkspaceRecord = tool({
  name: 'add_workspace_record',
  description: '往用户的工作台里记一条，如喂奶、跑步',
  input: z.object({
    name: words.describe('哪种记录，如 喂养'),
    values: z
      .record(z.string(), z.union([z.string(), z.number(), z.boolean()]))
      .describe('字段和内容，如 {"方式": "配方奶", "奶量": 120}'),
    date: day.optional(),
    time: time.optional(),
  }),
  run({ world, userId, clientId }, { name, values: told, date, time: at }) {
    const spec = liveVersion(world, userId)?.spec
    if (!spec?.datasets.length) throw badRequest('工作台里还没有能记的，先到工作台选个模板')
    const dataset = findDataset(spec, name)
    if (!dataset) throw badRequest(`工作台里没有${quoted(name)}。能记的有：\n${describeDatasets(spec)}`)

    const clock = userClock(world, userId)
    const [today, onDay] = [clock.day(), date ?? clock.day()]
    const moment = new Date(clock.at(onDay, at ?? clock.time())).toISOString()
    const values: Fields = Object.fromEntries(
      dataset.fields.filter(isOfMoment).map(({ id, type }) => [id, type === 'date' ? onDay : moment]),
    )
    for (const [label, value] of Object.entries(told)) {
      const field = findField(dataset, label)
      if (!field || isOfMoment(field))
        throw badRequest(
          `${quoted(mainNameOf(spec, dataset))}里没有${quoted(label)}。能记的有：\n${describeDatasets(spec)}`,
        )
      values[field.id] = convert(field, value)
    }

    // If the user has repeated or edited the request, the record that it has created before is changed. If the request
    // now is about another dataset, the record moves there.
    const id = (clientId ?? randomUUID()).replace(/[^\w-]/g, '_')
    const known = listRecords(world, userId).find(({ recordId }) => recordId === id)
    const isSame = known?.datasetId === dataset.id
    if (known && !isSame)
      removeRecord(world, userId, { dataset: { id: known.datasetId }, id, revision: known.revision })
    const record = isSame
      ? updateRecord(world, userId, { dataset, id, revision: known.revision, values })
      : createRecord(world, userId, { dataset, id, values })

    const pageId = pageOf(spec, dataset)?.id
    const place = `[${quoted(mainNameOf(spec, dataset))}](/custom?seg=${encodeURIComponent(pageId ?? '')})`
    const when = (date || at) && [nameOfDay(today, onDay), at].filter(Boolean).join(' ')
    const content = [when, contentOf(dataset, values)].filter(Boolean).join('，')
    return {
      said: `记进工作台的${place}了${content && `：${content}`}。`,
      data: describeRecord(record),
      result: { pageId },
    }
  },
})
