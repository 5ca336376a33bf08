import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GroupsApi } from './GroupsApi'

/** The user's groups, in the server's order. */
export const useGroups = () =>
  useLocalFirstQuery({
    key: ['groups', 'list'],
    schema: 1,
    fetcher: async () => (await GroupsApi.getGroups()).groups ?? [],
  })
