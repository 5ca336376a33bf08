/** Features that a build can leave out. Their routes are then redirected, and no menu or link leads to them. */
export const SKILLS_FEATURE_ENABLED: boolean = import.meta.env.VITE_SKILLS_FEATURE === '1'
export const SYSTEM_FEATURE_ENABLED: boolean = import.meta.env.VITE_SYSTEM_FEATURE === '1'

export const isSkillsRoute = (path: string): boolean => path === '/skills' || path.startsWith('/skills/')
export const isSystemRoute = (path: string): boolean => path === '/system' || path.startsWith('/system/')
