/*
 * Checks filtering, visibility and saving of follow-up records through requests to one app that
 * the tests share. Expected results are derived from an unfiltered page or from the tables in
 * app.world, not from fixed counts. Records saved by one test remain for the next, so each test
 * reads its comparison data itself.
 */
import { expect, test } from 'vitest'
import { PERIOD, periodDays } from '@/shared/dates'
import { followUps } from '../data/followUp'
import { membersOf, projects } from '../data/project'
import { visits } from '../data/visits'
import { signedIn, testApp, type ReplyData } from '../testing'

const app = testApp()
const sales = await signedIn(app, 'sales')
const admin = await signedIn(app, 'admin')
/**
 * The user id of the sales account, as records hold it in createUser and chargeUser.
 */
const SALES = 102
/**
 * The large row count is meant to fit all records on one page. A refused request has no data, so
 * the result is then undefined instead of an empty list.
 */
const page = async (body: object = {}, user = sales): Promise<ReplyData[]> =>
  (await user.json('Api/routineFollowUpRecord/queryPage', { page: 1, rows: 1000, ...body })).data?.list

test('each filter finds exactly the records that match it', async () => {
  const choices = async (fieldCode: string) =>
    (await admin.get('Api/routineFollowUpRecord/queryDropDownList', { fieldCode })).data
  const [initiator, customer, project] = await Promise.all(['initiator', 'customerId', 'projectId'].map(choices))
  expect(initiator.map(({ key }: ReplyData) => key)).toContain(SALES)

  const all = await page({}, admin)
  const [beginTime, endTime] = periodDays(PERIOD.lastMonth)!
  // The empty lists and the empty method are posted on purpose: they must not narrow the result.
  const mine = await page(
    {
      condition: {
        initiator: [SALES],
        createTime: { type: '08', beginTime: `${beginTime} 00:00:00`, endTime: `${endTime} 23:59:59` },
      },
      customerIdList: [],
      followUpMethod: '',
      projectIdList: [],
    },
    admin,
  )
  // The period is one calendar month, so comparing the first seven characters is enough:
  // 2027-01-01 gives 2027-01.
  expect(mine).toEqual(
    all.filter(({ createUser, createTime }) => createUser === SALES && createTime.startsWith(beginTime.slice(0, 7))),
  )
  // Without this, the comparison above would also pass if both lists were empty.
  expect(mine.length).toBeGreaterThan(0)
  for (const [body, isIt] of [
    [{ customerIdList: [customer[0].key] }, (row: ReplyData) => row.customerName === customer[0].value],
    [{ projectIdList: [project[0].key] }, (row: ReplyData) => row.associatedProjects === project[0].value],
  ] as const)
    expect(await page(body, admin)).toEqual(all.filter(isIt))
})

test('members of a project see all of its follow-up records, other users none', async () => {
  const ownProject = app.world
    .table(projects)
    .all()
    .find(({ chargeUser }) => chargeUser === SALES)!
  // The administrator writes the record, so the sales user can see it only through the project,
  // not as its author.
  await admin.json('Api/routineFollowUpRecord/save', {
    projectId: ownProject.relId,
    followContent: '寄出样品',
    followUpMethod: '电话沟通',
  })
  // The filter takes the project's relId, whereas the rows refer to the project by its id.
  const rows = await page({ projectId: ownProject.relId })
  expect(rows[0]).toMatchObject({ followContent: '寄出样品', associatedProjectsId: ownProject.id })
  expect(rows).toHaveLength(
    app.world
      .table(followUps)
      .all()
      .filter(({ associatedProjects }) => associatedProjects === ownProject.id).length,
  )
  const foreign = app.world
    .table(projects)
    .all()
    .find((project) => membersOf(project).every(({ participator }) => participator !== SALES))!
  // Undefined shows that the request was refused; a mere lack of matching records would give an
  // empty list.
  expect(await page({ projectId: foreign.relId })).toBeUndefined()
})

test("a new record can contain the user's own visit to the same customer", async () => {
  const [ownVisit, otherVisit] = [true, false].map((isOwn) =>
    app.world
      .table(visits)
      .all()
      .find(({ createUser }) => (createUser === SALES) === isOwn)!,
  )
  const save = (signinId: number) =>
    sales.json('Api/routineFollowUpRecord/save', {
      customerId: ownVisit.customerId,
      followContent: '送样品',
      followUpMethod: '上门拜访',
      signinId,
    })
  // The other visit belongs to a different user, so it is turned down before the same request
  // succeeds with the user's own visit.
  expect((await save(otherVisit.id)).msg).toBe('定位打卡与客户不符，请重新选择')
  expect((await save(ownVisit.id)).code).toBe(200)
  const [newest] = await page()
  expect(newest).toMatchObject({
    followContent: '送样品',
    bizSignIns: [{ id: ownVisit.id, arriveTime: ownVisit.arriveTime }],
  })
  // Colleagues cannot change a record; they discuss it instead.
  const manager = await signedIn(app, 'chengyue')
  for (const change of [
    manager.json('Api/routineFollowUpRecord/edit', { id: newest.id, followContent: '' }),
    manager.form('Api/routineFollowUpRecord/delete', { ids: newest.id }),
  ])
    expect((await change).code).toBe(500)
  // The refused changes must have left no trace, and the detail request must return the same reply
  // as the list.
  expect((await sales.get(`Api/routineFollowUpRecord/${newest.id}/findBizRoutineFollowUpRecord`)).data).toEqual(newest)
})
