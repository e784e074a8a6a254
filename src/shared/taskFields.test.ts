/*
 * Checks that a label is an index into the colours, and that missing or non-numeric ones get the
 * first.
 */
import { expect, test } from 'vitest'
import { taskColour } from './taskFields'

test.each([
  ['7', '#009DB4'],
  [0, '#CCCCCC'],
  ['', '#CCCCCC'],
  [undefined, '#CCCCCC'],
  ['******', '#CCCCCC'],
])('a task with the label %j has the colour %s', (label, color) => expect(taskColour(label).colour).toBe(color))
