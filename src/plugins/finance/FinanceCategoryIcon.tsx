/*
 * Finds the icon for a finance category by its name. An emoji chosen by the user takes precedence,
 * but one that is just the server's default for that category is replaced by the app's own icon.
 * Unknown categories without an emoji get the general finance icon.
 */
import type { ComponentType } from 'react'
import {
  VelmorineDeviceSync,
  VelmorineFinance,
  VelmorineHealth,
  VelmorineInvite,
  VelmorineMap,
  VelmorineProject,
  VelmorineStudy,
} from '@/ui/icons/brandIcons'
import {
  VelmorineEntertainment,
  VelmorineHousing,
  VelmorineInvestment,
  VelmorineMeal,
  VelmorineShopping,
  VelmorineTransit,
} from './financeIcons'

interface CategoryIcon {
  icon: ComponentType<{ size?: number; tone?: 'mono'; 'aria-hidden'?: boolean }>
  /** The server's default emojis for the category, separated by spaces. The app shows `icon` instead of them. */
  emoji: string
}

/**
 * Serves both as the entry for '其他' and as the fallback for unknown names.
 */
const OTHER: CategoryIcon = { icon: VelmorineFinance, emoji: '💰 💵' }

/**
 * The keys must equal the category names exactly, since the lookup neither trims nor translates
 * them.
 */
const FINANCE_CATEGORY_ICONS: ReadonlyMap<string, CategoryIcon> = new Map([
  ['餐饮', { icon: VelmorineMeal, emoji: '🍔 🍽️ 🍜' }],
  ['交通', { icon: VelmorineTransit, emoji: '🚗 🚇' }],
  ['购物', { icon: VelmorineShopping, emoji: '🛍️ 🛒' }],
  ['娱乐', { icon: VelmorineEntertainment, emoji: '🎮 🎬' }],
  ['居住', { icon: VelmorineHousing, emoji: '🏠' }],
  ['通讯', { icon: VelmorineDeviceSync, emoji: '📱' }],
  ['医疗', { icon: VelmorineHealth, emoji: '💊 🏥' }],
  ['教育', { icon: VelmorineStudy, emoji: '📚' }],
  ['学习', { icon: VelmorineStudy, emoji: '📚' }],
  ['旅行', { icon: VelmorineMap, emoji: '✈️' }],
  ['工资', { icon: VelmorineFinance, emoji: '💰' }],
  ['奖金', { icon: VelmorineInvite, emoji: '🎁' }],
  ['投资', { icon: VelmorineInvestment, emoji: '📈' }],
  ['理财', { icon: VelmorineInvestment, emoji: '📈' }],
  ['兼职', { icon: VelmorineProject, emoji: '💼' }],
  ['红包', { icon: VelmorineInvite, emoji: '🧧' }],
  ['礼金', { icon: VelmorineInvite, emoji: '🧧' }],
  ['其他', OTHER],
])

interface FinanceCategoryIconProps {
  name: string
  /** An emoji that the user has chosen. */
  icon?: string
  size?: number
}

export function FinanceCategoryIcon({ name, icon, size = 20 }: FinanceCategoryIconProps) {
  const category = FINANCE_CATEGORY_ICONS.get(name)
  // For '餐饮', '🍔' is a default, so the meal icon appears, while '🎂' is shown as text. An unknown
  // category has no defaults to compare with, so there every non-empty emoji is shown, even '💰'.
  if (icon && !category?.emoji.split(' ').includes(icon))
    return (
      <span aria-hidden style={{ fontSize: size }}>
        {icon}
      </span>
    )
  const { icon: Icon } = category ?? OTHER
  return <Icon size={size} tone="mono" aria-hidden />
}
