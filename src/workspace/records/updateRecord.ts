import { ApiError, isRefusal } from '@/core/http/ApiError'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceDataset, WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { findRecord, hasValues } from './findRecord'
import { formatDeviceDateTime } from './recordTexts'

/**
 * Values that the next update of a record may replace, by record id. Either this device has sent them and got no
 * response, or another device has, and the user has seen the error message about it.
 */
const replaceable = new Map<string, WorkspaceValues>()

/**
 * Saves the changed fields of a record. If the record was changed on another device meanwhile, the server refuses them.
 * They are then sent again with the newest revision, and the other device's fields stay. If both devices have changed the
 * same field, an error shows the other device's value, which is replaced when the user saves again.
 */
export async function updateRecord(
  dataset: WorkspaceDataset,
  record: WorkspaceRecord,
  changes: WorkspaceValues,
): Promise<void> {
  const { id, revision, values } = record
  const findSaved = async () => {
    const found = await findRecord(dataset.id, { id, values: { ...values, ...changes } })
    return found && hasValues(found.values, changes) ? found : undefined
  }
  try {
    await workspaceApi.updateRecord(dataset.id, record, changes, findSaved)
    replaceable.delete(id)
  } catch (failure) {
    if (!isRefusal(failure)) replaceable.set(id, changes)
    if (!(failure instanceof ApiError) || failure.status !== 409) throw failure
    const newest = await findRecord(dataset.id, { id, values: {} })
    if (!newest || newest.revision === revision) throw failure
    const known = replaceable.get(id) ?? {}
    const conflicts = dataset.fields.filter(
      ({ id: field }) =>
        field in changes &&
        // An empty value can be replaced without asking.
        newest.values[field] &&
        ![values, changes, known].some((each) => hasValues(newest.values, { [field]: each[field] })),
    )
    if (conflicts.length) {
      // The lists still show the values from before the other device's change.
      recordsChanged('workspace')
      replaceable.set(id, {
        ...known,
        ...Object.fromEntries(conflicts.map((each) => [each.id, newest.values[each.id]])),
      })
      const texts = conflicts.map(({ id: field, label, type }) => {
        const value = newest.values[field]
        return `「${label}」改成了「${type === 'datetime' ? formatDeviceDateTime(value) : String(value)}」`
      })
      throw new Error(`刚在别处把${texts.join('，')}。再点一次保存，就换成你填的`)
    }
    await updateRecord(dataset, newest, changes)
  }
}
