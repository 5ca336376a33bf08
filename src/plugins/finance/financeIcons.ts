import { createBrandIcon } from '@/ui/icons/createBrandIcon'
import { box } from '@/ui/icons/iconShapes'

export const VelmorineMeal = createBrandIcon('VelmorineMeal', [
  ['soft', 'M4.2 11.2h15.6c0 4.6-3.3 8-7.8 8s-7.8-3.4-7.8-8z'],
  ['lavender', 'M9.4 4.4c-1 1.2 1 2.2 0 3.6M14.6 4.4c-1 1.2 1 2.2 0 3.6'],
])

export const VelmorineTransit = createBrandIcon('VelmorineTransit', [
  ['soft', box(5.4, 4, 13.2, 12.8, 3)],
  ['line', 'M8.4 16.8L6.8 20M15.6 16.8l1.6 3.2M5.4 11h13.2'],
  ['lavender', 'M8.6 13.9h.01M15.4 13.9h.01M10 7.4h4'],
])

export const VelmorineShopping = createBrandIcon('VelmorineShopping', [
  ['soft', 'M6 8.4h12l1.1 9.4a2 2 0 0 1-2 2.2H6.9a2 2 0 0 1-2-2.2z'],
  ['lavender', 'M8.8 11.2V7.6a3.2 3.2 0 0 1 6.4 0v3.6'],
])

export const VelmorineEntertainment = createBrandIcon('VelmorineEntertainment', [
  [
    'soft',
    'M8 7h8a4.4 4.4 0 0 1 4.3 3.5l.9 4.3a2.5 2.5 0 0 1-4.5 1.9L15.6 15H8.4l-1.1 1.7a2.5 2.5 0 0 1-4.5-1.9l.9-4.3A4.4 4.4 0 0 1 8 7z',
  ],
  ['lavender', 'M8.6 9.4v3M7.1 10.9h3M15.2 12.2h.01M17 10h.01'],
])

export const VelmorineHousing = createBrandIcon('VelmorineHousing', [
  ['soft', 'M5 10.6L12 4.4l7 6.2V18a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2z'],
  ['lavender', 'M9.8 20v-5.4h4.4V20'],
])

export const VelmorineInvestment = createBrandIcon('VelmorineInvestment', [
  ['soft', 'M5 14.6h2.6V20H5zM10.7 11.8h2.6V20h-2.6zM16.4 9h2.6v11h-2.6z'],
  ['lavender', 'M4.6 9.8l4.6-3.4 3.4 1.8L18.8 4M15.8 4h3v3'],
])
