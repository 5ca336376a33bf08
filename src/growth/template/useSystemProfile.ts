import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SystemApi, type SystemProfile } from '@/services/SystemApi'
import { getGrowthTemplate } from './growthTemplates'

const KEY = ['system', 'profile'] as const

/** The user's growth, and the system that they have chosen. */
export function useSystemProfile() {
  const query = useLocalFirstQuery({ key: KEY, schema: 1, fetcher: SystemApi.getProfile })
  return { ...query, profile: query.data, template: getGrowthTemplate(query.data?.templateId) }
}

/** Switches to another system. All open screens are updated at once. */
export async function switchTemplate(templateId: string): Promise<SystemProfile> {
  const profile = await SystemApi.switchTemplate(templateId)
  await writeLocalFirstAndNotify(KEY, profile)
  return profile
}
