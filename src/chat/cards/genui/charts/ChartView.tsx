import type { UiElement } from '../catalog/ChatUiCatalog'
import { BarChart } from './BarChart'
import { LineChart } from './LineChart'
import { PieChart } from './PieChart'

export function ChartView({ props: { type, labels = [], series = [] } }: UiElement<'Chart'>) {
  if (!labels.length || !series.length) return null
  if (type === 'pie' || type === 'donut')
    return <PieChart labels={labels} values={series[0]!.values} donut={type === 'donut'} />
  if (type === 'line' || type === 'area') return <LineChart labels={labels} series={series} area={type === 'area'} />
  return <BarChart labels={labels} series={series} />
}
