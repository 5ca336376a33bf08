import { createContext } from 'react'

/** Whether the links of one message show their addresses or their pages' titles. */
export const LinkDisplayContext = createContext({ showUrl: false, toggleShowUrl: (): void => undefined })
