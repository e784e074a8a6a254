/*
 * Checks how a crop view places a picture: `scale` and the offset put picture point p at p * scale
 * + offset.
 */
import { expect, test } from 'vitest'
import { BOX, centred, moved, type View } from './crop'

const wide = { width: 1200, height: 600 }
const at = (x: number, y: number) => ({ x, y })

test('a picture starts centred and fills the crop box', () => {
  // The shorter side sets the scale: 600 * 0.5 = 300. The width also becomes 600, and half of the
  // excess 300 gives x = -150.
  expect(centred(wide)).toEqual({ scale: 0.5, x: -150, y: 0 })
  expect(centred({ width: 30, height: 60 })).toEqual({ scale: 10, x: 0, y: -150 })
})

test('the picture follows the fingers', () => {
  const view = moved(centred(wide), wide, at(100, 100), at(130, 90), 2)
  // The picture point under the fingers, 250 / 0.5 = 500, must be the same before and after.
  expect((130 - view.x) / view.scale).toBe((100 - -150) / 0.5)
  expect((90 - view.y) / view.scale).toBe(100 / 0.5)
})

test.each([
  ['moved far to the right', at(5000, 0), 1],
  ['moved far to the left and up', at(-5000, -5000), 1],
  ['made smaller than the box', at(0, 0), 0.01],
  ['made huge, at an edge', at(290, 290), 1000],
])('a picture that is %s still covers the box', (_, to, factor) => {
  const covers = ({ scale, x, y }: View) =>
    x <= 0 && y <= 0 && x + wide.width * scale >= BOX && y + wide.height * scale >= BOX
  expect(covers(moved(centred(wide), wide, at(0, 0), to, factor))).toBe(true)
})
