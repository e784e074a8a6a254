/** The side of the square that is cut out, on the screen and in the result. */
export const BOX = 300
/** How much larger than life a picture may be shown. */
const LARGEST = 4

interface Size {
  width: number
  height: number
}
export interface Point {
  x: number
  y: number
}

/** Where the picture lies: its top left corner, measured from the box's, and its scale. */
export interface View extends Point {
  scale: number
}

const between = (low: number, value: number, high: number) => Math.min(Math.max(low, value), high)

/** As small as fills the box, in its middle. */
export function centred({ width, height }: Size): View {
  const scale = BOX / Math.min(width, height)
  return { scale, x: (BOX - width * scale) / 2, y: (BOX - height * scale) / 2 }
}

/** The view nearest to the wanted one in which the picture covers the whole box. */
const covering = ({ scale, x, y }: View, { width, height }: Size): View => ({
  scale,
  x: between(BOX - width * scale, x, 0),
  y: between(BOX - height * scale, y, 0),
})

/** Moves the picture with the fingers: what lay under `from` lies under `to`, `factor` times as large. */
export function moved(view: View, picture: Size, from: Point, to: Point, factor: number): View {
  const smallest = centred(picture).scale
  const scale = between(smallest, view.scale * factor, Math.max(LARGEST, smallest * LARGEST))
  const grown = scale / view.scale
  return covering({ scale, x: to.x - (from.x - view.x) * grown, y: to.y - (from.y - view.y) * grown }, picture)
}
