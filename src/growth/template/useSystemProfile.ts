import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SystemApi, type SystemProfile } from '@/services/SystemApi'
import { getGrowthTemplate } from './growthTemplates'

const KEY = ['system', 'profile'] as const

/** Growth comes from all over the app and from other devices: what is known shows at once, and is asked for again. */
const policy = { eachVisit: true }

/** How far the user has grown, with the system that they have chosen. */
export function useSystemProfile() {
  const query = useLocalFirstQuery({ key: KEY, schema: 1, policy, fetcher: SystemApi.getProfile })
  return { ...query, profile: query.data, template: getGrowthTemplate(query.data?.templateId) }
}

/** Every screen wears the other system at once. */
export async function switchTemplate(templateId: string): Promise<SystemProfile> {
  const profile = await SystemApi.switchTemplate(templateId)
  await writeLocalFirstAndNotify(KEY, profile)
  return profile
}
