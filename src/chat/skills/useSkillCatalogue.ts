import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { UserSkillsApi, type SkillPack } from '@/services/UserSkillsApi'

export interface SkillPickerItem extends SkillPack {
  source: 'user' | 'official'
}

/** Loads all skills, the user's own first. */
export async function fetchSkills(): Promise<SkillPickerItem[]> {
  const [own, official] = await Promise.all([UserSkillsApi.list(), UserSkillsApi.listOfficial()])
  return [
    ...own.map((skill) => ({ ...skill, source: 'user' as const })),
    ...official.map((skill) => ({ ...skill, source: 'official' as const })),
  ]
}

/** All skills, from the cache first and then from the server. */
export function useSkillCatalogue() {
  const { data, error, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery({
    // The skills page uses the same key, so both share one cached list.
    key: ['skill-packs', 'list'],
    schema: 1,
    fetcher: fetchSkills,
  })
  return {
    items: data ?? [],
    loading: isInitialLoading,
    isRefreshing,
    error: data || isInitialLoading ? undefined : messageOf(error, '加载技能失败，请稍后重试'),
    reload: () => void refresh({ force: true }),
  }
}
