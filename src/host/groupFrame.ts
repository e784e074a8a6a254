/** A frame of a `FrameGroup`. */
export interface GroupFrame {
  page: string
  /** The name of the frame, if it differs from the page's name. */
  name?: string
  pageParam?: unknown
  /** The parameters are not known yet. The group shows its slot instead of the frame. */
  isPending?: boolean
}

export const frameName = ({ page, name = page }: Pick<GroupFrame, 'page' | 'name'>) => name
