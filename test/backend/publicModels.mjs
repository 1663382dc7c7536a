import { refuse } from './replies.mjs';

/** A picture as the server sends it. @param {Uint8Array} bytes */
function base64Of(bytes) {
  let text = '';
  for (const byte of bytes) text += String.fromCharCode(byte);
  return btoa(text);
}

/** A diagram of entities without lines, side by side. @param {Record<string, string[]>} entities */
const diagramOf = (entities) => ({
  nodes: Object.keys(entities).map((name, index) => ({
    id: name,
    type: 'entityNode',
    position: { x: index * 300, y: 0 },
    data: { entityId: name, entityName: name },
  })),
  edges: [],
  attrs: Object.entries(entities).map(([entityId, names]) => ({
    entityId,
    items: names.map((name, index) => ({
      id: `${entityId}_${index}`,
      text: name,
      symbol: index === 0 ? '#' : 'o',
      isIdentifier: index === 0,
      isNotNull: index === 0,
    })),
  })),
});

/** @param {string[]} names */
const drawBoxes = (names) =>
  base64Of(
    new TextEncoder().encode(
      `<svg xmlns="http://www.w3.org/2000/svg" width="${names.length * 200}" height="140" font-family="sans-serif">${names
        .map(
          (name, index) =>
            `<rect x="${index * 200 + 20}" y="20" width="160" height="100" fill="#fff" stroke="#456"/><text x="${index * 200 + 40}" y="75">${name}</text>`,
        )
        .join('')}</svg>`,
    ),
  );

/** @type {[name: string, description: string, entities: Record<string, string[]>, hasPicture: boolean][]} */
const FIRST_MODELS = [
  ['도서관', '회원과 대출을 관리합니다.', { 회원: ['회원번호', '성명'], 도서: ['도서번호', '제목'] }, true],
  ['쇼핑몰', '주문에서 배송까지', { 고객: ['고객번호'], 주문: ['주문번호'], 상품: ['상품번호'] }, true],
  ['병원 예약', '', { 환자: ['환자번호'], 예약: ['예약번호'] }, false],
];

/** Models that their owners have published for everybody. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addPublicModels(backend) {
  const { models } = backend;
  /** @type {{ ruvenId: string, owner: string, modelName: string, modelDc: string, openDgrmVerNo: string, dgrmCn: string, picture?: string, contentType: string, openBgngDt: string, frstRegDtChar: string, lastChgDtChar: string }[]} */
  const published = [];
  const now = () => new Date().toLocaleString('sv-SE');

  /** @param {{ owner: string, modelName: string, modelDc: string, dgrmCn: string, openDgrmVerNo: string, picture?: string, contentType: string }} model */
  const publish = (model) => {
    const ruvenId = `PUB${String(published.length + 1).padStart(8, '0')}`;
    published.push({ ...model, ruvenId, openBgngDt: now(), frstRegDtChar: now(), lastChgDtChar: now() });
    return { ruvenId };
  };
  for (const [modelName, modelDc, entities, hasPicture] of FIRST_MODELS) {
    publish({
      owner: 'demo',
      modelName,
      modelDc,
      openDgrmVerNo: '100',
      dgrmCn: JSON.stringify(diagramOf(entities)),
      picture: hasPicture ? drawBoxes(Object.keys(entities)) : undefined,
      contentType: 'image/svg+xml',
    });
  }

  backend.forUsers({
    'POST /mdlrmdl/ruven/publish': async ({ user, fields }) => {
      const model = models.get(fields.mdlrmdlId) ?? refuse(404, '없는 모델입니다.');
      if (model.owner !== user) refuse(403, '이 모델을 공개할 권한이 없습니다.');
      return publish({
        owner: user,
        modelName: fields.modelNm,
        modelDc: fields.modelDc,
        openDgrmVerNo: fields.dgrmVerNo,
        dgrmCn: model.dgrmCn,
        picture: base64Of(new Uint8Array(await fields.image.arrayBuffer())),
        contentType: 'image/png',
      });
    },
    'POST /mdlrmdl/ruvenLst': () => ({
      mdlrmdlLst: published.map(({ dgrmCn, picture, contentType, owner, ...row }) => row),
    }),
    'POST /mdlrmdl/ruvenPreview': ({ fields }) => {
      const { picture, contentType } = published.find(({ ruvenId }) => ruvenId === fields.ruvenId) ?? {};
      if (!picture) return refuse(404, '미리보기가 없습니다.');
      return { contentType, imageData: picture, fileName: `${fields.ruvenId}_preview` };
    },
    'POST /mdlrmdl/ruven/copy': ({ user, fields }) =>
      Object.fromEntries(
        fields.ruvenIds.map((/** @type {string} */ id) => {
          const model = published.find(({ ruvenId }) => ruvenId === id);
          if (!model) return [id, '공개가 끝난 모델입니다.'];
          const { modelName: modelNm, modelDc, dgrmCn } = model;
          return [id, `성공:${backend.keepModel(user, { modelNm, modelDc, dgrmCn })}`];
        }),
      ),
    'POST /mdlrmdl/ruven/clone': ({ user, fields }) => {
      const model = backend.mayRead(user, fields.mdlrmdlId) && models.get(fields.mdlrmdlId);
      if (!model) return { success: false };
      const { mdlrmdlId, modelNm, modelDc, dgrmCn, dgrmVerNo } = model;
      const names = { modelName: modelNm, modelDescription: modelDc };
      return {
        success: true,
        data: { key: mdlrmdlId, mdlrmdlId, dgrmVerNo, ...names, ...JSON.parse(dgrmCn) },
      };
    },
  });
}
