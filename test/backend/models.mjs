/*
 * Stores the models of users in the backend's map and answers the requests to save, list, preview
 * and open them. `addModels` also puts `mayRead` and `keepModel` on the backend, so that other
 * handlers can check access and add models. One save route covers a new model, new content and a
 * change of status, told apart by 저장구분.
 */
import { Reply, refuse } from './replies.mjs';

/**
 * @typedef {object} StoredModel
 * @property {string} mdlrmdlId
 * @property {string} owner
 * @property {string} modelNm
 * @property {string} modelDc
 * @property {string} dgrmVerNo
 * @property {string} mdlrmdlScd
 * @property {string} mdlrmdlAddCn
 * @property {string} dgrmCn
 * @property {string | undefined} picture
 * @property {string} frstRegDtChar
 * @property {string} lastChgDtChar
 */

/** "20261205091500" */
const now = () => new Date().toLocaleString('sv-SE').replace(/\D/g, '');

/** Changes of the status alone. */
const STATUSES = { 사용중지: '999', 상태초기화: '001' };

/** The models that users keep on the server. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addModels(backend) {
  const { models, shares } = backend;
  let count = 0;

  // Goes through `backend.readers` at each call, so a check added there later counts too.
  backend.mayRead = (user, id) =>
    models.get(id)?.owner === user || backend.readers.some((mayRead) => mayRead(user, id));
  backend.keepModel = (owner, content) => {
    const id = `MDL${String(++count).padStart(8, '0')}`;
    // The order matters: `content` overrides the defaults before it, but cannot replace the id and
    // owner after it.
    models.set(id, {
      modelDc: '',
      dgrmVerNo: '100',
      mdlrmdlScd: '001',
      mdlrmdlAddCn: '{}',
      picture: undefined,
      frstRegDtChar: now(),
      lastChgDtChar: now(),
      ...content,
      mdlrmdlId: id,
      owner,
    });
    return id;
  };

  /** @param {string} user @param {string} id */
  const findReadable = (user, id) => {
    const model = models.get(id) ?? refuse(404, '없는 모델입니다.');
    return backend.mayRead(user, id) ? model : refuse(403, '이 모델을 볼 권한이 없습니다.');
  };

  /** @param {string} user @param {string} id */
  const findOwn = (user, id) => {
    const model = models.get(id) ?? refuse(404, '없는 모델입니다.');
    return model.owner === user ? model : refuse(403, '이 모델을 바꿀 권한이 없습니다.');
  };

  backend.forUsers({
    'POST /mdlrmdl/save': ({ user, query, fields }) => {
      const { mdlrmdlId, modelNm, modelDc, mdlrmdlAddCn } = JSON.parse(query.모델정보);
      // Undefined for 신규 and 갱신, so this value also tells a change of status from a save of
      // content.
      const mdlrmdlScd = STATUSES[query.저장구분];
      const isNew = query.저장구분 === '신규';
      if (!isNew && !mdlrmdlScd && query.저장구분 !== '갱신') refuse(400, '저장구분을 알 수 없습니다.');
      // Stands before both branches below, so a change of status needs ownership just as new
      // content does.
      const before = isNew ? undefined : findOwn(user, mdlrmdlId);
      if (before && mdlrmdlScd) {
        before.mdlrmdlScd = mdlrmdlScd;
        // A withdrawn model is shared with nobody.
        const kept = mdlrmdlScd === '999' ? shares.filter((share) => share.mdlrmdlId !== mdlrmdlId) : shares;
        // Changes the shared array in place. The arguments are spread before the splice empties
        // it, so this works even when `kept` is `shares` itself.
        shares.splice(0, shares.length, ...kept);
        return { mdlrmdlId };
      }
      if (!Array.isArray(fields.nodes)) refuse(400, '모델 내용이 없습니다.');
      const content = { modelNm, modelDc, mdlrmdlAddCn, dgrmCn: JSON.stringify(fields) };
      if (!before) {
        const id = backend.keepModel(user, { ...content, picture: query.이미지데이터 });
        return { mdlrmdlId: id, dgrmVerNo: models.get(id)?.dgrmVerNo };
      }
      // Versions are kept as text and counted as numbers: '100' becomes '101'. Saving content also
      // sets the status back to '001', which puts a withdrawn model in use again, though its
      // shares do not return.
      const dgrmVerNo = String(Number(before.dgrmVerNo) + 1);
      // A save without a picture keeps the earlier one.
      const picture = query.이미지데이터 ?? before.picture;
      Object.assign(before, content, { dgrmVerNo, picture, mdlrmdlScd: '001', lastChgDtChar: now() });
      return { mdlrmdlId, dgrmVerNo };
    },

    'POST /mdlrmdl/getModelPreview': ({ user, fields }) => {
      const { mdlrmdlId, picture } = findReadable(user, fields.mdlrmdlId);
      // The path must be the one the list gave out, such as MDL00000001_preview.png; otherwise the
      // answer is an empty record, not an error.
      if (!picture || fields.prvwFlpth !== `${mdlrmdlId}_preview.png`) return {};
      return { contentType: 'image/png', imageData: picture, fileName: fields.prvwFlpth };
    },
  });

  backend.forAnyone({
    'GET /mdlrmdl/mdlrmdlLst': ({ user, query }) => {
      // Registered for anyone because a visitor without a session is to be redirected to the
      // sign-in page here.
      if (!user) return new Reply({ status: 302, headers: { location: '/openLogin/' } });
      if (query.모델러모델유형명 !== '데이터모델') refuse(400, '모델러모델유형명이 없습니다.');
      const mdlrmdlLst = [...models.values()]
        .filter(({ owner }) => owner === user)
        .map(({ dgrmCn, picture, owner, ...row }) => ({
          ...row,
          prvwFlpth: picture ? `${row.mdlrmdlId}_preview.png` : '',
        }));
      return { mdlrmdlLst };
    },
    'GET /openLogin/': () =>
      new Reply({
        headers: { 'content-type': 'text/html; charset=utf-8' },
        text: '<!DOCTYPE html><html lang="ko"><title>로그인</title><p>다시 로그인해주세요.</p></html>',
      }),
  });

  backend.addOperations({
    'GET openMdlrmdl': ({ user, query }) => {
      // Takes owner and picture out of the answer. `dgrmCn` is JSON text already, so a caller has
      // to parse twice to reach the nodes.
      const { owner, picture, dgrmCn, ...model } = findReadable(user, query.mdlrmdlId);
      // The server wraps what it was given once more.
      return { ...model, dgrmCn: JSON.stringify({ dgrmCn }) };
    },
    'POST saveSrvcrDtls': ({ fields }) =>
      fields.createdRows?.length > 0
        ? { isSuccess: 'Y' }
        : { isSuccess: 'N', errorMessage: '저장할 행이 없습니다.' },
  });
}
