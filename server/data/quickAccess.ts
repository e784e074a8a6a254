/** The shortcuts of the sheet behind the home window's "+". */
const item = (businessType: string, businessCode: string, businessName: string) => ({ businessType, businessCode, businessName })

export const quickAccess = [
  item('100', '1003', '新增客户'),
  item('100', '1002', '新增需求'),
  item('100', '1011', '新增任务'),
  item('100', '1012', '写跟进记录'),
  item('0', '1003', '客户'),
  item('0', '1002', '需求'),
  item('0', '1007', '产品'),
  item('0', '10591', '回货计划表'),
  item('0', '1006', 'Wiki'),
]
