import { refuse } from './replies.mjs';
import { saveRows } from './rows.mjs';

/** Kinds of sharing by which the members of a group may change a model. */
const WRITABLE = ['쓰기', '권한양도'];
/** After this long without a question nobody works on a model any more. */
const FORGOTTEN_MS = 15_000;

/** @param {string | undefined} wanted @param {string} value */
const fits = (wanted, value) => !wanted || wanted === value;

/** Models shared into groups, and those that several users work on at once. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addSharing(backend) {
  const { models, groups, assignments, shares } = backend;
  /** Who takes part in a model live. @type {{ mdlrmdlId: string, usrid: string }[]} */
  const liveUsers = [];
  /** By model. @type {Map<string, { state: unknown, askedAt: number }>} */
  const live = new Map();

  /** @param {string} id */
  const groupOf = (id) => groups.find((group) => group.mdlrmdlShrgrpId === id);
  /** @param {import('./rows.mjs').Row} share */
  const assignmentOf = (share) =>
    assignments.find(
      (each) => each.mdlrmdlShrgrpId === share.mdlrmdlShrgrpId && each.shrgrpAsmtNm === share.shrgrpAsmtNm,
    );
  /** @param {string} user @param {import('./rows.mjs').Row} share */
  const mayRead = (user, share) =>
    share.usrid === user ||
    (share.shareTcd === '강사읽기'
      ? groupOf(share.mdlrmdlShrgrpId)?.mgtUsrid === user
      : backend.takesPart(user, share.mdlrmdlShrgrpId));

  backend.readers.push((user, mdlrmdlId) =>
    shares.some((share) => share.mdlrmdlId === mdlrmdlId && mayRead(user, share)),
  );
  /** @param {string} user @param {string} mdlrmdlId */
  const mayWrite = (user, mdlrmdlId) =>
    models.get(mdlrmdlId)?.owner === user ||
    shares.some(
      (share) => share.mdlrmdlId === mdlrmdlId && WRITABLE.includes(share.shareTcd) && mayRead(user, share),
    );

  backend.forUsers({
    'GET /mdlrmdl/shrgrpAsmtModelLst': ({ user, query }) => ({
      shrgrpAsmtModelLst: shares
        .filter(
          (share) =>
            mayRead(user, share) &&
            fits(query.모델러모델공유그룹ID, share.mdlrmdlShrgrpId) &&
            fits(query.공유그룹과제명, share.shrgrpAsmtNm) &&
            fits(query.모델러모델ID, share.mdlrmdlId),
        )
        .map((share) => ({
          ...share,
          userKnme: backend.userOf(share.usrid).userKnme,
          modelNm: models.get(share.mdlrmdlId)?.modelNm,
          shrgrpScd: groupOf(share.mdlrmdlShrgrpId)?.shrgrpScd,
          shrgrpAsmtScd: assignmentOf(share)?.shrgrpAsmtScd,
        })),
    }),
    'POST /mdlrmdl/saveShrgrpAsmtModel': ({ user, fields }) => {
      const lastChgDtChar = new Date().toLocaleString('sv-SE').replace(/\D/g, '');
      const stamp = (/** @type {import('./rows.mjs').Row[]} */ rows) =>
        rows.map((row) => ({ ...row, USRID: user, LAST_CHG_DT_CHAR: lastChgDtChar }));
      const changes = {
        createdRows: stamp(fields.createdRows),
        updatedRows: stamp(fields.updatedRows),
        deletedRows: fields.deletedRows,
      };
      return saveRows(shares, ['mdlrmdlShrgrpId', 'shrgrpAsmtNm', 'mdlrmdlId'], changes, (share) => {
        const isOpen =
          groupOf(share.mdlrmdlShrgrpId)?.shrgrpScd === '001' && assignmentOf(share)?.shrgrpAsmtScd === '001';
        return (
          isOpen &&
          backend.takesPart(user, share.mdlrmdlShrgrpId) &&
          models.get(share.mdlrmdlId)?.owner === user
        );
      });
    },

    'POST /mdlrmdl/saveMdlrmdlLiveUser': ({ user, fields }) => {
      const index = liveUsers.findIndex((each) => each.mdlrmdlId === fields.mdlrmdlId && each.usrid === user);
      if (fields.저장구분 === '신규' && index < 0)
        liveUsers.push({ mdlrmdlId: fields.mdlrmdlId, usrid: user });
      if (fields.저장구분 === '삭제' && index >= 0) liveUsers.splice(index, 1);
      return { isSuccess: 'Y' };
    },
    'GET /api/model-info/': ({ user, rest: id }) => {
      if (!backend.mayRead(user, id)) refuse(403, '이 모델을 볼 권한이 없습니다.');
      const held = live.get(id);
      if (held && Date.now() - held.askedAt > FORGOTTEN_MS) live.delete(id);
      if (!held || !live.has(id)) return refuse(404, '진행 중인 라이브 모델이 없습니다.');
      held.askedAt = Date.now();
      return held.state;
    },
    'POST /api/model-info': ({ user, fields }) => {
      if (!mayWrite(user, fields.mdlrmdlId)) refuse(403, '이 모델을 바꿀 권한이 없습니다.');
      live.set(fields.mdlrmdlId, { state: fields, askedAt: Date.now() });
      return {};
    },
  });
}
