import type { PptxSourceModel, SourcePlaceholder, SourceShape } from '@pptx-glimpse/document'

type Slide = PptxSourceModel['slides'][number]
type Page = Pick<Slide, 'partPath' | 'background' | 'shapes'>

const shapesOf = (page: Page | undefined) =>
  (page?.shapes ?? []).filter(({ kind }) => kind === 'shape') as SourceShape[]

/** The library's types are read-only. Changing the model is safe here, because only this preview uses it. */
const setLook = (shape: SourceShape, look: Pick<SourceShape, 'fill' | 'outline' | 'style'>) =>
  Object.assign(shape, look)

/** Adds the fills that shapes inherit. The renderer ignores them, and white text on such a shape would be invisible. */
export function fillShapes(source: PptxSourceModel): void {
  const { slides, slideLayouts, slideMasters } = source
  const masterOf = (layout?: (typeof slideLayouts)[number]) =>
    slideMasters.find(({ partPath }) => partPath === layout?.masterPartPath)
  for (const slide of slides) {
    const layout = slideLayouts.find(({ partPath }) => partPath === slide.layoutPartPath)
    const master = masterOf(layout)
    for (const shape of shapesOf(slide))
      if (shape.placeholder) fillPlaceholder(shape, shape.placeholder, layout, master)
    fillWithBackground(source, slide, layout, master)
  }
  for (const layout of slideLayouts) fillWithBackground(source, layout, masterOf(layout))
  for (const master of slideMasters) fillWithBackground(source, master)
}

/** A placeholder inherits its look from its counterpart in the layout, or else from the one in the master. */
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

const USES_BACKGROUND = /<p:sp\b[^>]* useBgFill="(?:1|true)"[^>]*>\s*<p:nvSpPr>\s*<p:cNvPr\b[^>]* id="(\d+)"/g

/**
 * Fills the shapes that use the slide's background as their fill. `pages` starts with the page that contains the
 * shapes, followed by its layout and its master.
 */
function fillWithBackground({ packageGraph }: PptxSourceModel, ...pages: (Page | undefined)[]): void {
  const background = pages.find((page) => page?.background)?.background
  const file = packageGraph.rawParts?.find(({ partPath }) => partPath === pages[0]?.partPath)
  if (!background || file?.kind !== 'binary') return
  const ids = [...new TextDecoder().decode(file.bytes).matchAll(USES_BACKGROUND)].map(([, id]) => id)
  for (const shape of shapesOf(pages[0])) {
    if (shape.fill || !ids.includes(shape.nodeId)) continue
    if (background.kind === 'fill') setLook(shape, { fill: background.fill })
    else if (background.kind === 'styleReference') setLook(shape, { style: { ...shape.style, fillRef: background } })
  }
}
