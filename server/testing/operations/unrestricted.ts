/**
 * The operations that need no right, by the reason. The field configuration of a module (`queryFieldConf`) needs none
 * either.
 */
const UNRESTRICTED = {
  'Without signing in': `
    login/login login/register login/getVerificationCode login/checkVerificationCode account/verifyPhoneAccount
    sms/sendVerificationCode sms/verifySendCode customer/findEnterpriseSim region/queryAll region/queryAllProvince
    region/:code/queryCity region/:code/queryDistrict map/address workBench/getVersionNum`,
  "The user's own account, menus, messages and counters": `
    user/edit user/checkOldPassword user/updateToke userConf/updateShowField accountMenu/queryAll
    login/queryUserMenuAuth workBench/queryUserMenuAuthNew workBench/getQuickAccess workBench/getIsReadNum
    workBench/getTypeList workBench/updateIsRead approval/getApprovalNum approval/updateUserByIsRead
    workReport/:reportType/findBizWorkReport`,
  "The firm's users": `
    user/queryAll user/queryAllUsersFull user/queryAllWithoutSelf user/queryPage user/queryUserFullRelative
    user/queryDropDownList user/queryDropDownListJurisdiction user/queryDropDownListWithAuth
    user/queryUsersWithAuth dept/queryByParentId dept/getAllDeptName role/:code/queryAuthRoleList
    businessForecast/getUserForAddPermission businessForecastYear/getUserForAddPermission
    summaryForecast/getUserForAddPermission summaryForecastYear/getUserForAddPermission`,
  'Templates, options and periods, without a record': `
    dictionary/queryDictionary businessConf/selectListByTaskField ordermanagementOutstock/queryCourierCompany
    ordermanagementShowPrice/querySupplierFieldConf businessForecast/getMonthList businessForecastYear/getMonthList
    summaryForecast/getMonthList summaryForecastYear/getMonthList workReport/findWeekList workReport/findMonthList
    approval/addApproval approval/config/queryPage approval/config/queryWithGroup
    approval/config/relativeApproval/:code approval/getBusinessCodeByApiRest approval/updateShowFields
    workflow/config/get/fe workflow/config/queryWorkConfigList workflow/config/getAllClassification
    workflow/config/getTemplateForAuthority workflow/config/getTemplateFromWorkflow
    workflow/config/getTemplateFromWorkflowSimple workflow/config/getTemplateFromWorkflowSimple/:classificationId
    workflow/config/getTemplateFromWorkflowSimple/:classificationId/:groupId workflow/config/getUserIdsById/:id
    workflow/link/node/changeTaskDateOnCreate versionLog/queryPage`,
  'Checks that return a flag or a number: whether a title is taken, or a record exists and is visible': `
    businessConf/decideRepeatByBusinessCode reportCustomer/checkCustomerName approval/checkIsDelete
    approval/getAuthByCodeAndId projectTemplate/getPageByClassificationIdAndGroupId`,
}

/**
 * Flattens the groups into single paths; the reasons used as keys are dropped. Line breaks and
 * indents count as separators like single spaces, so a list may be wrapped anywhere. Without
 * `trim`, the line break that opens each text would put an empty string into the set. For example,
 * a text that begins with a line break, four spaces and `login/login login/register` gives exactly
 * these two paths. A path listed twice does no harm.
 */
const unrestricted = new Set(Object.values(UNRESTRICTED).flatMap((paths) => paths.trim().split(/\s+/)))
/**
 * Expects the path as the rules write it, without "Api/" and with its placeholders:
 * `region/:code/queryCity` is found, `region/12/queryCity` is not. The slash in the suffix
 * matters: `ordermanagementPlaceOrder/queryFieldConf` passes by its ending, while
 * `ordermanagementInfo/queryCustomerFieldConf` does not. Configurations with such longer names
 * need no right only if they are listed above, as
 * `ordermanagementShowPrice/querySupplierFieldConf` is.
 */
export const needsNoRight = (path: string) => unrestricted.has(path) || path.endsWith('/queryFieldConf')
