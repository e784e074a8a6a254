/** The side of the cropped square, on the screen and in the result, in px. */
export const BOX = 300
/** The largest scale. */
const LARGEST = 4

interface Size {
  width: number
  height: number
}
export interface Point {
  x: number
  y: number
}

/** The top left corner of the picture relative to the crop box, and its scale. */
export interface View extends Point {
  scale: number
}

const between = (low: number, value: number, high: number) => Math.min(Math.max(low, value), high)

/** Centres the picture at the smallest scale that fills the box. */
export function centred({ width, height }: Size): View {
  const scale = BOX / Math.min(width, height)
  return { scale, x: (BOX - width * scale) / 2, y: (BOX - height * scale) / 2 }
}

/** Limits a view so that the picture covers the whole box. */
const covering = ({ scale, x, y }: View, { width, height }: Size): View => ({
  scale,
  x: between(BOX - width * scale, x, 0),
  y: between(BOX - height * scale, y, 0),
})

/** Moves and scales the picture with the fingers: the point below `from` moves to `to`, scaled by `factor`. */
export function moved(view: View, picture: Size, from: Point, to: Point, factor: number): View {
  const smallest = centred(picture).scale
  const scale = between(smallest, view.scale * factor, Math.max(LARGEST, smallest * LARGEST))
  const grown = scale / view.scale
  return covering({ scale, x: to.x - (from.x - view.x) * grown, y: to.y - (from.y - view.y) * grown }, picture)
}
