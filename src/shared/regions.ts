/** A province, a city or a district. */
export interface Region {
  /** 4 digits for a province; each level below adds 4 to its parent's. */
  regionCode: string
  regionName?: string
  subordinates?: Region[]
}
