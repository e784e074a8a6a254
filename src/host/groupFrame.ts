/** One of several frames of which a window shows one at a time. */
export interface GroupFrame {
  page: string
  /** The name of the frame, when it is not called like its page. */
  name?: string
  pageParam?: unknown
  /** The parameters are not known yet: the group's slot shows instead. */
  isPending?: boolean
}

export const frameName = ({ page, name = page }: Pick<GroupFrame, 'page' | 'name'>) => name
