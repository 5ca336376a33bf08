/*
 * Builds the link to a bill's detail page and navigates to it.
 */
import { appRouter } from '@/core/navigation/appRouter'

/**
 * Encoding keeps the id in one parameter: 'a&b' becomes 'a%26b'.
 */
export const billHref = (id: string): string => `/p/finance/detail?id=${encodeURIComponent(id)}`

export const openBill = (id: string): void => appRouter.push(billHref(id))
