import type { PptxSourceModel, SourcePlaceholder, SourceShape } from '@pptx-glimpse/document'

type Slide = PptxSourceModel['slides'][number]
type Page = Pick<Slide, 'partPath' | 'background' | 'shapes'>

const shapesOf = (page: Page | undefined) =>
  (page?.shapes ?? []).filter(({ kind }) => kind === 'shape') as SourceShape[]

/** The model is meant for reading. It belongs to this preview alone. */
const setLook = (shape: SourceShape, look: Pick<SourceShape, 'fill' | 'outline' | 'style'>) =>
  Object.assign(shape, look)

/** Gives shapes the fills that they take from elsewhere. The renderer would leave them out, and white letters on them. */
export function fillShapes(source: PptxSourceModel): void {
  const { slides, slideLayouts, slideMasters } = source
  const masterOf = (layout?: (typeof slideLayouts)[number]) =>
    slideMasters.find(({ partPath }) => partPath === layout?.masterPartPath)
  for (const slide of slides) {
    const layout = slideLayouts.find(({ partPath }) => partPath === slide.layoutPartPath)
    const master = masterOf(layout)
    for (const shape of shapesOf(slide))
      if (shape.placeholder) fillPlaceholder(shape, shape.placeholder, layout, master)
    fillWithGround(source, slide, layout, master)
  }
  for (const layout of slideLayouts) fillWithGround(source, layout, masterOf(layout))
  for (const master of slideMasters) fillWithGround(source, master)
}

/** A placeholder looks like that of its layout, or else like the master's of its kind. */
function fillPlaceholder(shape: SourceShape, { index, type }: SourcePlaceholder, layout?: Page, master?: Page): void {
  if (shape.fill || shape.style) return
  const inLayout = shapesOf(layout).find(({ placeholder }) =>
    index === undefined ? placeholder && kindOf(placeholder.type) === kindOf(type) : placeholder?.index === index,
  )
  const kind = kindOf(inLayout?.placeholder?.type ?? type)
  const inMaster = shapesOf(master).find(({ placeholder }) => placeholder && kindOf(placeholder.type) === kind)
  const { fill, style, outline } = [inLayout, inMaster].find((each) => each?.fill ?? each?.style) ?? {}
  setLook(shape, { fill, style, outline: shape.outline ?? outline })
}

const kindOf = (type = 'body') => ({ ctrTitle: 'title', subTitle: 'body' })[type] ?? type

const ON_GROUND = /<p:sp\b[^>]* useBgFill="(?:1|true)"[^>]*>\s*<p:nvSpPr>\s*<p:cNvPr\b[^>]* id="(\d+)"/g

/** Shapes that are to look like a piece of the slide's background; `pages` are the one that they stand on and those below it. */
function fillWithGround({ packageGraph }: PptxSourceModel, ...pages: (Page | undefined)[]): void {
  const ground = pages.find((page) => page?.background)?.background
  const file = packageGraph.rawParts?.find(({ partPath }) => partPath === pages[0]?.partPath)
  if (!ground || file?.kind !== 'binary') return
  const ids = [...new TextDecoder().decode(file.bytes).matchAll(ON_GROUND)].map(([, id]) => id)
  for (const shape of shapesOf(pages[0])) {
    if (shape.fill || !ids.includes(shape.nodeId)) continue
    if (ground.kind === 'fill') setLook(shape, { fill: ground.fill })
    else if (ground.kind === 'styleReference') setLook(shape, { style: { ...shape.style, fillRef: ground } })
  }
}
