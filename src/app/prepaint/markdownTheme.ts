/*
 * Adds the class of the stored Markdown theme to the root element, ignoring unknown names.
 */
import { attempt, readStored } from './readStored'

attempt(() => {
  const { mdTheme } = readStored('velmorine-md-theme')
  if (['briefing', 'classic', 'magazine', 'digest'].includes(mdTheme as string))
    document.documentElement.classList.add(`md-theme-${mdTheme as string}`)
})
