/**
 * Draws statistics. Only `StatisChart.vue` imports this file, and only when there is data, because the chart package is
 * large.
 */
import { BarChart, LineChart } from 'echarts/charts'
import { DataZoomInsideComponent, GridComponent, TooltipComponent } from 'echarts/components'
import { init, use } from 'echarts/core'
import { LabelLayout } from 'echarts/features'
import { SVGRenderer } from 'echarts/renderers'
import { same } from '@/shared/codes'
import { CHART_STYLE } from '@/shared/recordTypes'
import { labelOf, zoomStart, type StatisData } from './statistics'

// The core build of echarts draws only what is registered here, so a new series type or component
// in the options below also has to be added to this call.
use([BarChart, LineChart, DataZoomInsideComponent, GridComponent, TooltipComponent, LabelLayout, SVGRenderer])

/** The tooltip with the whole name and the value, as plain text. */
function tipOf(touched: unknown) {
  // With `trigger: 'axis'` the formatter receives an array with an entry per series. The chart has
  // a single series, so the first entry is enough.
  const [{ name, value }] = touched as { name: string; value?: number }[]
  const tip = document.createElement('div')
  // `textContent` keeps any markup in a record's name literal. The line break shows only because
  // `extraCssText` sets `white-space: pre-line`.
  tip.textContent = `${name}\n${value ?? ''}`
  return tip
}

/**
 * Returns the echarts instance without keeping it, so resizing and disposing are up to the caller.
 */
export function drawChart(
  element: HTMLElement,
  { statisData, chartStyle, ifShowRecord, ordinateShowName }: StatisData,
) {
  const points = statisData ?? []
  // Whole numbers, such as 3 and "4", give the value axis a `minInterval` of 1, which prevents
  // ticks like 0.5. A single 2.5 lifts that limit. An empty list counts as whole.
  const isCount = points.every(({ y }) => Number.isInteger(Number(y)))
  // The colours are read from the CSS variables once, at drawing time, so a later change of theme
  // needs a new drawing.
  const style = getComputedStyle(element)
  const [accent, text, line] = ['--accent', '--text-3', '--line'].map((token) => style.getPropertyValue(token))
  const chart = init(element, null, { renderer: 'svg' })
  chart.setOption({
    animationDuration: 300,
    textStyle: { fontFamily: style.fontFamily },
    grid: { top: 28, right: 12, bottom: 4, left: 4, outerBoundsMode: 'same' },
    tooltip: {
      trigger: 'axis',
      axisPointer: { type: 'shadow' },
      confine: true,
      extraCssText: 'max-width: 240px; white-space: pre-line',
      formatter: tipOf,
    },
    // Vertical swipes on the chart still scroll the page.
    dataZoom: {
      type: 'inside',
      start: zoomStart(points.length),
      end: 100,
      preventDefaultMouseMove: false,
      minValueSpan: 2,
    },
    xAxis: {
      type: 'category',
      data: points.map(({ x }) => String(x ?? '')),
      axisTick: { show: false },
      axisLine: { show: false },
      axisLabel: { interval: 0, hideOverlap: true, rotate: -40, fontSize: 10, color: text, formatter: labelOf },
    },
    yAxis: {
      type: 'value',
      minInterval: isCount ? 1 : 0,
      axisTick: { show: false },
      axisLine: { show: false },
      axisLabel: { color: text, fontSize: 10 },
      splitLine: { lineStyle: { color: line } },
    },
    series: {
      name: ordinateShowName ?? '',
      data: points.map(({ y }) => y),
      itemStyle: { color: accent },
      labelLayout: { hideOverlap: true },
      label: { show: same(ifShowRecord, 1), position: 'top', fontSize: 10, minMargin: 2 },
      ...(same(chartStyle, CHART_STYLE.bars)
        ? { type: 'bar', barMaxWidth: 22 }
        : { type: 'line', symbol: 'circle', symbolSize: 10 }),
    },
  })
  return chart
}
