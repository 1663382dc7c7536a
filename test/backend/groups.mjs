/*
 * Keeps sharing groups, their members and their assignments in arrays of the backend and answers
 * the requests to list, join and change them. Saves go through `saveRows` with a rule about who
 * may change a row; after a save of groups or assignments, `dropOrphans` clears what depended on
 * deleted ones. A course is joined in two steps: a search by its number notes the find for the
 * session, and a later member save looks for that note.
 */
import { refuse } from './replies.mjs';
import { saveRows } from './rows.mjs';

const PROJECT = '001';
const COURSE = '002';
/**
 * States of a member row. They share the values '001' and '002' with the group types above but are
 * a separate set of codes.
 */
const TAKES_PART = '001';
const APPLIES = '002';

/** Groups that everybody may find; `joinCd` lets users into a course. */
const FIRST_GROUPS = [
  { shrgrpNm: '차세대 영업', shrgrpTcd: PROJECT },
  { shrgrpNm: '모델링 교육', shrgrpTcd: COURSE, joinCd: '123456' },
  { shrgrpNm: '모델 검토', shrgrpTcd: '003' },
  { shrgrpNm: '지난 학기 교육', shrgrpTcd: COURSE, joinCd: '654321', shrgrpScd: '002' },
].map((group, index) => ({
  joinCd: '',
  shrgrpScd: '001',
  ...group,
  mdlrmdlShrgrpId: `GRP0000000${index + 1}`,
  mgtUsrid: 'user1',
  frstRegDtChar: `2026120${index + 1}090000`,
}));

/** @param {string | undefined} wanted @param {string} value */
const fits = (wanted, value) => !wanted || wanted === value;

/** The groups of users, their members and their assignments. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addGroups(backend) {
  const { accounts, groups, shares } = backend;
  // Copies, because `saveRows` assigns into the stored rows and would otherwise change the
  // constant for the next backend.
  groups.push(...FIRST_GROUPS.map((group) => ({ ...group })));
  // Relies on the order of FIRST_GROUPS: the project 차세대 영업 comes first, the course 모델링 교육 second.
  const [{ mdlrmdlShrgrpId: sales }, { mdlrmdlShrgrpId: course }] = groups;
  const { members, assignments } = backend;
  members.push({ mdlrmdlShrgrpId: sales, usrid: 'user2', joinScd: TAKES_PART });
  for (const [mdlrmdlShrgrpId, shrgrpAsmtNm] of [
    [sales, '1차 모델링'],
    [course, '1주차 과제'],
  ]) {
    assignments.push({ mdlrmdlShrgrpId, shrgrpAsmtNm, shrgrpAsmtScd: '001' });
  }
  /** Which courses a session has found by their numbers. @type {Set<string>} */
  const found = new Set();
  // Only counts up, so the number of a deleted group is not handed out again. With the four first
  // groups the next id is GRP00000005.
  let count = groups.length;

  /** @param {string} id */
  const groupOf = (id) => groups.find((group) => group.mdlrmdlShrgrpId === id);
  /** @param {string} user @param {string} id */
  const manages = (user, id) => groupOf(id)?.mgtUsrid === user;
  /** @param {string} user @param {string} id */
  const isMember = (user, id) => members.some((each) => each.mdlrmdlShrgrpId === id && each.usrid === user);
  /** Only the manager may know by which number users join. @param {string} user */
  const withoutCodes = (user) => (/** @type {import('./rows.mjs').Row} */ group) =>
    group.mgtUsrid === user ? group : { ...group, joinCd: '' };

  /** What hangs on a group or an assignment goes with it. */
  const dropOrphans = () => {
    // Edits the array in place, since the backend and the handlers hold the same one; a new array
    // would leave them with the old rows.
    const keep = (/** @type {any[]} */ rows, /** @type {(row: any) => boolean} */ isKept) =>
      rows.splice(0, rows.length, ...rows.filter(isKept));
    const isInGroup = (/** @type {any} */ row) => !!groupOf(row.mdlrmdlShrgrpId);
    keep(members, isInGroup);
    keep(assignments, isInGroup);
    // Has to come last: shares are checked against the assignments that are left, so a deleted
    // group takes its assignments and, through them, their shares.
    keep(shares, (row) =>
      assignments.some(
        (each) => each.mdlrmdlShrgrpId === row.mdlrmdlShrgrpId && each.shrgrpAsmtNm === row.shrgrpAsmtNm,
      ),
    );
  };

  backend.forUsers({
    'GET /mdlrmdl/shrgrpLst': ({ user }) => ({
      shrgrpLst: groups
        .filter(({ mdlrmdlShrgrpId: id }) => manages(user, id) || isMember(user, id))
        .map(withoutCodes(user)),
    }),
    'GET /mdlrmdl/publicShrgrpLst': () => ({ publicShrgrpLst: groups.map(withoutCodes('')) }),
    'GET /mdlrmdl/shrgrpByJoinCd': ({ query, session }) => {
      const data = groups.filter(({ joinCd }) => joinCd && joinCd === query.참여번호);
      // Noted by session, not by user: a new session has to search for the course again before it
      // can join.
      for (const { mdlrmdlShrgrpId } of data) found.add(`${session} ${mdlrmdlShrgrpId}`);
      return { data };
    },
    'GET /mdlrmdl/shrgrpUserLst': ({ user, query }) => ({
      shrgrpUserLst: members
        .filter(({ mdlrmdlShrgrpId: id, usrid }) => {
          // Without a group in the query, `fits` lets all groups pass. Users see their own row
          // even while they merely apply; rows of others depend on `takesPart`.
          return fits(query.모델러모델공유그룹ID, id) && (usrid === user || backend.takesPart(user, id));
        })
        .map((each) => ({
          ...backend.userOf(each.usrid),
          ...each,
          userModelCnt: shares.filter(
            ({ mdlrmdlShrgrpId, usrid }) => mdlrmdlShrgrpId === each.mdlrmdlShrgrpId && usrid === each.usrid,
          ).length,
        })),
    }),
    'GET /mdlrmdl/shrgrpAsmtLst': ({ user, query }) => ({
      shrgrpAsmtLst: assignments
        .filter(({ mdlrmdlShrgrpId: id }) => id === query.모델러모델공유그룹ID && backend.takesPart(user, id))
        .map((each) => ({
          ...each,
          asmtModelCnt: shares.filter(
            ({ mdlrmdlShrgrpId, shrgrpAsmtNm }) =>
              mdlrmdlShrgrpId === each.mdlrmdlShrgrpId && shrgrpAsmtNm === each.shrgrpAsmtNm,
          ).length,
        })),
    }),
    'GET /mdlrmdl/modelerUserLst': ({ query }) => ({
      modelerUserLst: accounts
        .map(({ usrid }) => backend.userOf(usrid))
        .filter(({ loginId, email, userKnme }) =>
          [loginId, email, userKnme].some((text) => text?.includes(query.검색어 ?? '')),
        ),
    }),

    'POST /pellam/nextid': ({ fields }) => {
      if (fields.pellamSysId === undefined || fields.dmnNm !== '모델러모델공유그룹ID')
        refuse(400, '채번할 수 없습니다.');
      return { nextId: `GRP${String(++count).padStart(8, '0')}` };
    },
    'POST /mdlrmdl/saveShrgrp': ({ user, fields }) => {
      // An existing group is judged by its stored manager, not by the one in the request: user2
      // cannot take over GRP00000001 by sending himself as manager. A new group has no stored row,
      // so its sender must name himself.
      const reply = saveRows(
        groups,
        ['mdlrmdlShrgrpId'],
        fields,
        (row) => (groupOf(row.mdlrmdlShrgrpId) ?? row).mgtUsrid === user,
      );
      // Dates only groups that have none yet. The 17 digits of the ISO time are cut to 14, which
      // drops the milliseconds.
      for (const group of groups)
        group.frstRegDtChar ??= new Date().toISOString().replace(/\D/g, '').slice(0, 14);
      dropOrphans();
      return reply;
    },
    'POST /mdlrmdl/saveShrgrpUser': ({ user, session, fields }) => {
      // Whoever asks for himself gets what his group gives everybody, whatever he asks for.
      const createdRows = fields.createdRows.map((/** @type {import('./rows.mjs').Row} */ row) =>
        manages(user, row.MDLRMDL_SHRGRP_ID)
          ? row
          : { ...row, JOIN_SCD: groupOf(row.MDLRMDL_SHRGRP_ID)?.shrgrpTcd === COURSE ? TAKES_PART : APPLIES },
      );
      // Users may act for themselves only in a save that purely creates rows. An applicant
      // therefore cannot update his own state from '002' to '001'; that takes the manager.
      const isAlone = fields.updatedRows.length + fields.deletedRows.length === 0;
      // The rows built above still have column names such as JOIN_SCD. `saveRows` turns them into
      // field names before it calls this rule, which is why it reads `mdlrmdlShrgrpId`.
      return saveRows(members, ['mdlrmdlShrgrpId', 'usrid'], { ...fields, createdRows }, (row) => {
        const id = row.mdlrmdlShrgrpId;
        // A course wants a find by this session, type '003' is open to applications, and a project
        // takes only rows sent by its manager. An unknown group has no type and lets nobody in.
        const type = groupOf(id)?.shrgrpTcd;
        const mayEnter =
          type === COURSE ? found.has(`${session} ${id}`) : type !== undefined && type !== PROJECT;
        return manages(user, id) || (isAlone && row.usrid === user && mayEnter);
      });
    },
    'POST /mdlrmdl/saveShrgrpAsmt': ({ user, fields }) => {
      const reply = saveRows(assignments, ['mdlrmdlShrgrpId', 'shrgrpAsmtNm'], fields, (row) =>
        manages(user, row.mdlrmdlShrgrpId),
      );
      dropOrphans();
      return reply;
    },
  });
}
