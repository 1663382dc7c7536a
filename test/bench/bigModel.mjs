/**
 * Generates a diagram model of a chosen size for the benchmarks, the same one for the same
 * arguments. Identifiers come first, then boxes on a grid, then lines, which push the parent's key
 * into the child's attribute list, and last the filler attributes. These steps share `groups`,
 * which is also returned as `attrs`, and one random sequence, so adding, dropping or moving a draw
 * changes what is drawn after it.
 */
const COLUMNS = 40;
const SPACING = { x: 320, y: 640 };
const ROWS_PER_ENTITY = 20;
const WORDS = ['고객', '주문', '상품', '계약', '결제', '배송', '정산', '재고', '평가', '신청'];
const KINDS = [
  { name: '명', physical: 'NM', dataType: 'VARCHAR2', dataLength: '100' },
  { name: '코드', physical: 'CD', dataType: 'VARCHAR2', dataLength: '10' },
  { name: '금액', physical: 'AMT', dataType: 'NUMBER', dataLength: '15' },
  { name: '일자', physical: 'DT', dataType: 'DATE', dataLength: '' },
];

/** The same numbers in every run, from 0 up to 1. @param {number} seed */
function createRandom(seed) {
  let state = seed;
  return () => {
    // Math.imul keeps the low 32 bits and >>> 0 makes them unsigned, so the quotient stays below
    // 1. Seed 20 first gives state 1047194723, which is about 0.244.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

/**
 * @param {string} id @param {string} text @param {string} physicalName @param {'#' | '*' | 'o'} symbol
 * @returns {import('@/model/records/attributes').AttrItem}
 */
const attribute = (id, text, physicalName, symbol) => ({
  id,
  text,
  physicalName,
  symbol,
  isIdentifier: symbol === '#',
  isNotNull: symbol !== 'o',
  edgeId: [],
  description: `${text}의 설명`,
});

/**
 * The model that everything is measured with: `entities` boxes with 20 attributes each. Every fifth entity
 * is a parent; the lines lead from parents to the entities around them and carry their identifiers.
 */
export function createBigModel(entities = 1000, lines = 1500, seed = 20) {
  const random = createRandom(seed);
  const names = Array.from({ length: entities }, (_, i) => `${WORDS[i % WORDS.length]}${i + 1}`);
  const groups = names.map((name, i) => {
    const entityId = `entity${i + 1}`;
    const id = attribute(`${entityId}a0`, `${name}번호`, `E${i + 1}_NO`, '#');
    return { entityId, items: [{ ...id, dataType: 'VARCHAR2', dataLength: '20' }] };
  });
  // Index 45 lands in column 5 of row 1, at x 1600 and y 640.
  const nodes = groups.map(({ entityId }, i) => ({
    id: entityId,
    type: 'entityNode',
    position: { x: (i % COLUMNS) * SPACING.x, y: Math.floor(i / COLUMNS) * SPACING.y },
    data: {
      entityId,
      entityName: names[i],
      physicalName: `TB_E${i + 1}`,
      lifecycle: '설계',
      logicalOnly: false,
    },
  }));

  const parents = groups.flatMap((_, i) => (i % 5 === 0 ? [i] : []));
  const children = groups.flatMap((_, i) => (i % 5 === 0 ? [] : [i]));
  const edges = Array.from({ length: lines }, (_, n) => {
    const child = children[n % children.length];
    const isIdentifying = n < children.length;
    // The first line comes from the neighbour, the others from a parent somewhere near.
    const near = Math.floor(child / 5) + (isIdentifying ? 0 : 1 + Math.floor(random() * 16));
    // Child index 7 first gets parents[1], which is entity index 5; a later line goes 1 to 16
    // parents further, and the remainder wraps past the last one.
    const parent = parents[near % parents.length];
    const source = groups[parent];
    const target = groups[child];
    const isLeft = parent % COLUMNS < child % COLUMNS;
    const slot = 1 + Math.floor(random() * 9);
    const sourceHandle = `source_${isLeft ? 'right' : 'left'}${slot}`;
    const targetHandle = `target_${isLeft ? 'left' : 'right'}${slot}`;
    const id = `diagram__edge-${source.entityId}${sourceHandle}-${target.entityId}${targetHandle}-${n}`;
    // Lines end only at children, so a parent's list holds nothing but its own identifier here,
    // and no key depends on an earlier line.
    const key = source.items[0];
    const symbol = isIdentifying ? '#' : '*';
    target.items.push({
      ...attribute(`${target.entityId}k${n}`, key.text, `E${parent + 1}_NO`, symbol),
      edgeId: [id],
      isWithEdge: true,
    });
    const prefix = isIdentifying ? '_' : '..';
    return {
      id,
      source: source.entityId,
      target: target.entityId,
      sourceHandle,
      targetHandle,
      type: 'custom',
      style: { stroke: '#B1B1B7', strokeWidth: 2, strokeDasharray: isIdentifying ? '0' : '4,4' },
      data: {
        isIdenRel: isIdentifying,
        isConfirmed: true,
        markerStart: `${prefix}OnlyOne`,
        markerEnd: `${prefix}ZeroOneOrMore`,
        sourceHandle,
        targetHandle,
        nameMaps: [{ [key.text]: key.text }],
        label: key.text,
        physicalLabel: key.physicalName,
      },
    };
  });

  // Runs after the lines because carried keys count towards the 20 rows: a child with two of them
  // starts at n = 3 and gets 17 fillers, the first a mandatory date called C3_DT.
  for (const { entityId, items } of groups) {
    while (items.length < ROWS_PER_ENTITY) {
      const n = items.length;
      const { name, physical, dataType, dataLength } = KINDS[n % KINDS.length];
      const word = WORDS[Math.floor(random() * WORDS.length)];
      const item = attribute(
        `${entityId}a${n}`,
        `${word}${n}${name}`,
        `C${n}_${physical}`,
        n % 3 ? 'o' : '*',
      );
      items.push({ ...item, dataType, dataLength });
    }
  }
  const viewport = { x: 50, y: 50, zoom: 1 };
  return { modelName: '큰 모델', projectNm: '측정', viewport, nodes, edges, attrs: groups };
}
