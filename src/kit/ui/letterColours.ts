/** Grounds on which white letters can be read: people without a picture, approvals by their first character. */
export const LETTER_COLOURS = ['#3b6fd9', '#167f70', '#bf5710', '#7e57c8', '#c2476c', '#2a7bad', '#2f7d3a', '#5c67d6']
