/*
 * Renders the icon that a manifest names, hidden from screen readers. Names without an icon get
 * the connection icon.
 */
import { createElement } from 'react'
import { VelmorineConnection } from '@/ui/icons/brandIcons'
import { getPluginIcon } from './getPluginIcon'

interface PluginIconProps {
  /** The icon's name in the manifest. */
  name: string
  tone?: 'mono' | 'duotone'
}

export const PluginIcon = ({ name, tone }: PluginIconProps) =>
  createElement(getPluginIcon(name) ?? VelmorineConnection, { tone, 'aria-hidden': true })
