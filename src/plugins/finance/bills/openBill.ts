import { appRouter } from '@/core/navigation/appRouter'

export const openBill = (id: string): void => appRouter.push(`/p/finance/detail?id=${encodeURIComponent(id)}`)
