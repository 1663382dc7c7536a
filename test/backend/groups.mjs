import { refuse } from './replies.mjs';
import { saveRows } from './rows.mjs';

const SALES = { mdlrmdlShrgrpId: 'GRP00000001', shrgrpNm: '차세대 영업', shrgrpTcd: '001', joinCd: '' };
const COURSE = {
  mdlrmdlShrgrpId: 'GRP00000002',
  shrgrpNm: '모델링 교육',
  shrgrpTcd: '002',
  joinCd: '123456',
};
const REVIEW = { mdlrmdlShrgrpId: 'GRP00000003', shrgrpNm: '모델 검토', shrgrpTcd: '003', joinCd: '' };

/** Project groups take only whom their manager adds; in the others a user may apply himself. */
const PROJECT = '001';

/** What isn't asked for fits everything. @param {string | undefined} wanted @param {string} value */
const fits = (wanted, value) => !wanted || wanted === value;

/** The groups in which users share models. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addGroups(backend) {
  const { accounts, models } = backend;
  const groups = [SALES, COURSE, REVIEW].map((group, index) => ({
    ...group,
    shrgrpScd: '001',
    mgtUsrid: 'user1',
    frstRegDtChar: `2026120${index + 1}090000`,
  }));
  const members = [{ mdlrmdlShrgrpId: SALES.mdlrmdlShrgrpId, usrid: 'user2', joinScd: '001' }];
  const assignments = [
    { mdlrmdlShrgrpId: SALES.mdlrmdlShrgrpId, shrgrpAsmtNm: '1차 모델링', shrgrpAsmtScd: '001' },
  ];
  /** @type {import('./rows.mjs').Row[]} */
  const shared = [];
  /** Who takes part in a model live. @type {{ mdlrmdlId: string, usrid: string }[]} */
  const liveUsers = [];
  let count = groups.length;

  /** @param {string} id */
  const groupOf = (id) => groups.find((group) => group.mdlrmdlShrgrpId === id);
  /** @param {string} user @param {string} id */
  const manages = (user, id) => groupOf(id)?.mgtUsrid === user;
  /** @param {string} user @param {string} id */
  const takesPart = (user, id) =>
    manages(user, id) ||
    members.some((each) => each.mdlrmdlShrgrpId === id && each.usrid === user && each.joinScd === '001');
  /** @param {string} usrid */
  const userOf = (usrid) => {
    const { loginId, email, name, userTcd } = accounts.find((each) => each.usrid === usrid) ?? {};
    return { usrid, loginId, email, userKnme: name, userTcd };
  };

  backend.readers.push((user, mdlrmdlId) =>
    shared.some((each) => each.mdlrmdlId === mdlrmdlId && takesPart(user, each.mdlrmdlShrgrpId)),
  );

  backend.forUsers({
    'GET /mdlrmdl/shrgrpLst': ({ user }) => ({
      shrgrpLst: groups.filter(
        ({ mdlrmdlShrgrpId: id }) =>
          manages(user, id) || members.some((each) => each.mdlrmdlShrgrpId === id && each.usrid === user),
      ),
    }),
    // Only the manager may know by which number users join.
    'GET /mdlrmdl/publicShrgrpLst': () => ({
      publicShrgrpLst: groups.map((group) => ({ ...group, joinCd: '' })),
    }),
    'GET /mdlrmdl/shrgrpByJoinCd': ({ query }) => ({
      data: groups.filter(({ joinCd }) => joinCd && joinCd === query.참여번호),
    }),
    'GET /mdlrmdl/shrgrpUserLst': ({ query }) => ({
      shrgrpUserLst: members
        .filter((each) => fits(query.모델러모델공유그룹ID, each.mdlrmdlShrgrpId))
        .map((each) => ({
          ...userOf(each.usrid),
          ...each,
          userModelCnt: shared.filter(
            ({ mdlrmdlShrgrpId, usrid }) => mdlrmdlShrgrpId === each.mdlrmdlShrgrpId && usrid === each.usrid,
          ).length,
        })),
    }),
    'GET /mdlrmdl/shrgrpAsmtLst': ({ user, query }) => {
      const id = query.모델러모델공유그룹ID;
      if (!takesPart(user, id)) refuse(403, '이 그룹에 참여하고 있지 않습니다.');
      return {
        shrgrpAsmtLst: assignments
          .filter((each) => each.mdlrmdlShrgrpId === id)
          .map((each) => ({
            ...each,
            asmtModelCnt: shared.filter(
              ({ mdlrmdlShrgrpId, shrgrpAsmtNm }) =>
                mdlrmdlShrgrpId === id && shrgrpAsmtNm === each.shrgrpAsmtNm,
            ).length,
          })),
      };
    },
    'GET /mdlrmdl/shrgrpAsmtModelLst': ({ user, query }) => ({
      shrgrpAsmtModelLst: shared
        .filter(
          (each) =>
            takesPart(user, each.mdlrmdlShrgrpId) &&
            fits(query.모델러모델공유그룹ID, each.mdlrmdlShrgrpId) &&
            fits(query.공유그룹과제명, each.shrgrpAsmtNm) &&
            fits(query.모델러모델ID, each.mdlrmdlId),
        )
        .map((each) => ({
          ...each,
          userKnme: userOf(each.usrid).userKnme,
          modelNm: models.get(each.mdlrmdlId)?.modelNm,
          lastChgDtChar: models.get(each.mdlrmdlId)?.lastChgDtChar,
          shrgrpScd: groupOf(each.mdlrmdlShrgrpId)?.shrgrpScd,
          shrgrpAsmtScd: assignments.find(
            ({ mdlrmdlShrgrpId, shrgrpAsmtNm }) =>
              mdlrmdlShrgrpId === each.mdlrmdlShrgrpId && shrgrpAsmtNm === each.shrgrpAsmtNm,
          )?.shrgrpAsmtScd,
        })),
    }),
    'GET /mdlrmdl/modelerUserLst': ({ query }) => ({
      modelerUserLst: accounts
        .map(({ usrid }) => userOf(usrid))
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
      const reply = saveRows(
        groups,
        ['mdlrmdlShrgrpId'],
        fields,
        (row) => (groupOf(row.mdlrmdlShrgrpId) ?? row).mgtUsrid === user,
      );
      for (const group of groups)
        group.frstRegDtChar ??= new Date().toISOString().replace(/\D/g, '').slice(0, 14);
      return reply;
    },
    'POST /mdlrmdl/saveShrgrpUser': ({ user, fields }) =>
      saveRows(members, ['mdlrmdlShrgrpId', 'usrid'], fields, ({ mdlrmdlShrgrpId, usrid }) => {
        const isOwn = usrid === user && groupOf(mdlrmdlShrgrpId)?.shrgrpTcd !== PROJECT;
        return manages(user, mdlrmdlShrgrpId) || (isOwn && fields.updatedRows.length === 0);
      }),
    'POST /mdlrmdl/saveShrgrpAsmt': ({ user, fields }) =>
      saveRows(assignments, ['mdlrmdlShrgrpId', 'shrgrpAsmtNm'], fields, (row) =>
        manages(user, row.mdlrmdlShrgrpId),
      ),
    'POST /mdlrmdl/saveShrgrpAsmtModel': ({ user, fields }) => {
      const createdRows = fields.createdRows.map((/** @type {import('./rows.mjs').Row} */ row) => ({
        ...row,
        USRID: user,
      }));
      const changes = { ...fields, createdRows };
      return saveRows(
        shared,
        ['mdlrmdlShrgrpId', 'shrgrpAsmtNm', 'mdlrmdlId'],
        changes,
        ({ mdlrmdlId, mdlrmdlShrgrpId }) =>
          takesPart(user, mdlrmdlShrgrpId) && models.get(mdlrmdlId)?.owner === user,
      );
    },
    'POST /mdlrmdl/saveMdlrmdlLiveUser': ({ user, fields }) => {
      const index = liveUsers.findIndex((each) => each.mdlrmdlId === fields.mdlrmdlId && each.usrid === user);
      if (fields.저장구분 === '신규' && index < 0)
        liveUsers.push({ mdlrmdlId: fields.mdlrmdlId, usrid: user });
      if (fields.저장구분 === '삭제' && index >= 0) liveUsers.splice(index, 1);
      return { isSuccess: 'Y' };
    },
  });
}
