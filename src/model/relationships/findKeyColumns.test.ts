/*
 * Checks which column of a child becomes the key of a line, and which columns must be left alone
 * so that the key gets a column of its own. The models come from DDL scripts, so that names,
 * comments and types are as an import leaves them. A line is then drawn, confirmed, reconnected or
 * has its parent's identifiers changed; pressEnter turns each such change into a model, and the
 * attributes that carry the last line are read from it.
 */
import { expect, test } from 'vitest';
import { analyzeDDL } from '@/exchange/ddl/analyzeDDL';
import { buildModelFromDDL } from '@/exchange/ddl/buildModelFromDDL';
import { type AttrSymbol, marksOf } from '@/model/records/attributes';
import type { EdgeData, RelType } from '@/model/records/edges';
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { pressEnter } from '../../../test/pressEnter';
import { carriesLine } from './carriedKeys';
import { changeAttributes } from './changeAttributes';
import { confirmRelationship, unconfirmRelationship } from './confirmRelationship';
import { connectEntities } from './createRelationship';
import { mergeAttributes } from './mergeAttributes';
import { reconnectRelationship } from './reconnectRelationship';
import { getEdgeDeleteInfo, removeRelationshipKeepAttrs } from './removeRelationship';

/** An imported script. `tables` have their columns; lines begin at the first and lead to the last. */
function imported(tables: Record<string, string>, foreignKeys = ''): ModelRecord {
  const script = Object.entries(tables).map(([name, columns]) => `CREATE TABLE ${name} (${columns});`);
  const { parsed } = analyzeDDL([...script, foreignKeys].join('\n'), 'mysql');
  return buildModelFromDDL(parsed, { modelName: '가져온 모델', commentMapping: 'both' });
}

const HANDLES = { sourceHandle: 'source_left4', targetHandle: 'target_right5' };

function draw(
  model: ModelRecord,
  kind: RelType = 'NR',
  data: EdgeData = {},
  source = model.nodes[0].id,
): ModelRecord {
  // With a single table the first node is also the last, so the line leads from the table to
  // itself. The cases with category and dept get their trees this way.
  const target = model.nodes[model.nodes.length - 1].id;
  return pressEnter(connectEntities(model, { ...HANDLES, source, target, data }, kind));
}

/** By which attributes the last line leads to its parent. */
function keysOf(model: ModelRecord): string {
  // Every reading of the keys is thus also a check that the whole model holds together.
  expect(faultsOf(model)).toEqual([]);
  // A line that is confirmed is taken out and added anew, so it is the last one here even if it
  // was the first before.
  const { id, target } = model.edges[model.edges.length - 1];
  const items = model.attrs.find(({ entityId }) => entityId === target)?.items ?? [];
  const keys = items.filter((item) => carriesLine(item, id));
  // Lower case makes 'memberid' of memberId, so the cases don't depend on how a name is written.
  return keys.map(({ text }) => text.toLowerCase()).join();
}

const ID = 'id int PRIMARY KEY';
/**
 * Used for parent and child alike: the child's own identifier then has both names of the parent's
 * and still must not be taken for the key.
 */
const NO = "no int PRIMARY KEY COMMENT '고유번호'";

// The key may be named after the table and its identifier, in the singular, without a prefix such
// as sh_, or after the table alone. If both member_no and sh_member_no are there, the fuller name
// wins. The code of product is its own identifier, so the identifying line brings code_dup1 beside
// it.
test.each<[key: string, tables: Record<string, string>, kind?: RelType]>([
  ['member_id', { member: ID, orders: `${ID}, member_id int` }],
  ['memberid', { members: ID, orders: `${ID}, memberId int` }],
  ['category_id', { categories: ID, product: `${ID}, category_id bigint` }],
  ['작성자', { sh_member: NO, sh_board: `${NO}, member_no int COMMENT '작성자'` }],
  ['sh_member_no', { sh_member: NO, sh_board: `${NO}, member_no int, sh_member_no int` }],
  ['artist', { artist: ID, album: `${ID}, artist int` }],
  [
    '주문순번',
    {
      ord_d: "ord_seq int PRIMARY KEY COMMENT '순번'",
      ship_d: "ship_seq int PRIMARY KEY COMMENT '순번', ord_seq int COMMENT '주문순번'",
    },
  ],
  ['member_id', { member: ID, profile: 'member_id int PRIMARY KEY' }, 'IR'],
  ['code_dup1', { code: 'code char(4) PRIMARY KEY', product: 'code char(4) PRIMARY KEY' }, 'IR'],
  ['parent_id', { category: `${ID}, parent_id int` }],
  [
    '상위부서코드',
    { dept: "dept_cd char(6) PRIMARY KEY COMMENT '부서코드', up_dept_cd char(6) COMMENT '상위부서코드'" },
  ],
])('%s is the key that a line brings to %o', (key, tables, kind) => {
  expect(keysOf(draw(imported(tables), kind))).toBe(key);
});

// The expected name shows that a new column was made. orders has an id already, so the key of
// member becomes id_dup1; profile and member_role have none, so it is plain id. With two tables
// ending in item, item_id could belong to either and is left alone.
test.each<[what: string, key: string, tables: Record<string, string>]>([
  [
    'a text for a number',
    'id_dup1',
    { member: ID, orders: `${ID}, member_id varchar(20), member varchar(20)` },
  ],
  ['what another table may mean', 'id_dup1', { shop_item: ID, order_item: ID, cart: `${ID}, item_id int` }],
  [
    'a code of its own',
    'code_id',
    { common_code: 'code_id char(4) PRIMARY KEY', coupon: `${ID}, code char(4)` },
  ],
  ['the role of somebody', 'id_dup1', { member: ID, orders: `${ID}, buyer_id int` }],
  ['the key of the table below a dashed line', 'id', { member: ID, profile: 'member_id int PRIMARY KEY' }],
  [
    'a part of it',
    'id',
    { member: ID, member_role: 'member_id int, role_id int, PRIMARY KEY (member_id, role_id)' },
  ],
])('no line takes %s', (_what, key, tables) => {
  expect(keysOf(draw(imported(tables)))).toBe(key);
});

test('a line shares the column that another line has brought from its parent by way of a table between', () => {
  const model = imported({
    orders: ID,
    order_item: 'order_id int, line_no int, PRIMARY KEY (order_id, line_no)',
    parcel: `${ID}, order_id int, line_no int`,
  });
  const [{ id: orders }, { id: item }, parcel] = model.nodes;
  // `draw` leads to the last node, so parcel is kept out until the line to order_item stands.
  const toItem = draw({ ...model, nodes: model.nodes.slice(0, 2) }, 'IR');
  const both = draw({ ...toItem, nodes: [...toItem.nodes, parcel] }, 'NR', {}, item);
  // The second line finds order_id already carried by the first and joins it there, instead of
  // bringing an id_dup1.
  expect([keysOf(both), keysOf(draw(both, 'NR', {}, orders))]).toEqual(['order_id,line_no', 'order_id']);
});

test('a line that is drawn again takes up the column of its foreign key, if no other can be meant', () => {
  const orders = `${ID}, buyer_id int, seller_id int`;
  const keys = ['buyer_id', 'seller_id'].map((column) => `FOREIGN KEY (${column}) REFERENCES member (id)`);
  // The first round imports buyer_id alone as a foreign key, the second both columns. Two columns
  // that once led to member leave it open which is meant, so the line then makes id_dup1.
  const again = [keys.slice(0, 1), keys].map((each) => {
    const model = imported({ member: ID, orders: [orders, ...each].join() });
    const bare = model.edges.reduce((next, { id }) => removeRelationshipKeepAttrs(next, id).model, model);
    return keysOf(draw(bare));
  });
  expect(again).toEqual(['buyer_id', 'id_dup1']);
});

test('lines that are confirmed again lead to the columns they had, also where only these tell which is whose', () => {
  const keys = ['buyer_id', 'seller_id'].map((column) => `FOREIGN KEY (${column}) REFERENCES member (id)`);
  const model = imported({ member: ID, orders: [`${ID}, buyer_id int, seller_id int`, ...keys].join() });
  const open = model.edges.reduce((next, { id }) => unconfirmRelationship(next, id).model, model);
  // Each line is confirmed in `open`, where both are suggestions, so neither can profit from the
  // column that the other has taken.
  const again = model.edges.map(({ id }) => keysOf(pressEnter(confirmRelationship(open, id))));
  expect(again).toEqual(['buyer_id', 'seller_id']);
});

test('a suggestion that is confirmed takes the column that spoke for it, unless its parent is another one by now', () => {
  const model = imported({ category: ID, brand: ID, item: `${ID}, cate_id int` });
  // An unconfirmed line carries no keys yet; it only keeps the name cate_id. That name spoke for
  // category, so after the move to brand it no longer counts.
  const suggested = draw(model, 'NR', { isConfirmed: false, matchedAttributeName: 'cate_id' });
  const [, { id: source }, { id: target }] = model.nodes;
  const moved = reconnectRelationship(suggested, suggested.edges[0].id, { ...HANDLES, source, target }).model;
  const keys = [suggested, moved].map((each) =>
    keysOf(pressEnter(confirmRelationship(each, each.edges[0].id))),
  );
  expect(keys).toEqual(['cate_id', 'id_dup1']);
});

test.each(['an imported', 'a suggested'])(
  'the key that takes the place of another gets a column of its own from %s line',
  (kind) => {
    const tables = { city: 'city_id int PRIMARY KEY, id int', address: `${ID}, city_id int` };
    const key = 'ALTER TABLE address ADD FOREIGN KEY (city_id) REFERENCES city (city_id);';
    const names = { matchedAttributeName: 'city_id', matchedParentAttributeName: 'city_id' };
    const isImported = kind === 'an imported';
    const model = isImported ? imported(tables, key) : draw(imported(tables), 'NR', names);
    const [{ entityId, items }] = model.attrs;
    // Symbols go by position: the first is for city_id, the second for id. The rows are those of
    // the first model, whatever `now` has become.
    const mark = (now: ModelRecord, ...symbols: AttrSymbol[]) =>
      pressEnter(
        changeAttributes(
          now,
          entityId,
          items.map((item, i) => ({ ...item, ...marksOf(symbols[i]) })),
        ),
      );
    // First city has no identifier at all. If id then becomes one, city_id in address must not be
    // taken for its key, and as address has an id, the new column is id_dup1. If city_id becomes
    // one again, its old column is found again.
    const without = mark(model, '*', '*');
    expect([keysOf(model), keysOf(mark(without, '*', '#')), keysOf(mark(without, '#', '*'))]).toEqual([
      'city_id',
      'id_dup1',
      'city_id',
    ]);
  },
);

test.each([
  ['between two tables', 'member'],
  ['of a tree', 'orders'],
])(
  "a line %s whose parent's end is pulled to another table and back leaves the model as it was",
  (_what, parent) => {
    const tables = { member: ID, brand: ID, orders: `${ID}, member_id int, brand_id int, parent_id int` };
    const bare = imported(tables);
    const idOf = (name: string) => bare.nodes[Object.keys(tables).indexOf(name)].id;
    const model = draw(bare, 'NR', {}, idOf(parent));
    const pull = (now: ModelRecord, name: string) =>
      reconnectRelationship(now, now.edges[0].id, { ...HANDLES, source: idOf(name), target: idOf('orders') })
        .model;
    const away = pull(model, 'brand');
    const back = pull(away, parent);
    expect([keysOf(away), keysOf(back)]).toEqual(['brand_id', keysOf(model)]);
    // Equal rows also mean that the stay at brand has left no column behind and changed no order
    // or symbol.
    expect(rowsOf(back, idOf('orders'))).toEqual(rowsOf(model, idOf('orders')));
  },
);

test.each([true, false])(
  'a column joined to the doubled key of its line stays: by the name of the key? %s',
  (isKeyName) => {
    const model = draw(imported({ member: ID, orders: `${ID}, buyer_id int` }));
    const { entityId, items } = model.attrs[1];
    // buyer_id names a role, so the line didn't take it but made id_dup1. Both are needed here,
    // one to go and one to stay.
    const [column, key] = ['buyer_id', 'id_dup1'].map((name) => items.find(({ text }) => text === name));
    if (!column || !key) throw new Error('No such attributes');
    const [sourceItem, targetItem] = isKeyName ? [column, key] : [key, column];
    const merged = mergeAttributes(model, { entityId, sourceItem, targetItem }).model;
    // Past the child's own id just one row may be left. Its name is that of the target, but its
    // physical name is buyer_id in both directions, as that column was there before the line.
    expect(merged.attrs[1].items.slice(1)).toMatchObject([
      { text: targetItem.text, physicalName: 'buyer_id', isNotNull: false, edgeId: model.edges[0].id },
    ]);
    expect(getEdgeDeleteInfo(merged, merged.edges[0]).areFound).toBe(true);
  },
);

test('an imported foreign key leads to its column again, though its identifier was none for a moment', () => {
  const model = imported(
    {
      permissions: 'module INT, code VARCHAR(9), PRIMARY KEY (module, code)',
      users: 'module INT, code VARCHAR(9)',
    },
    'ALTER TABLE users ADD FOREIGN KEY (module, code) REFERENCES permissions (module, code);',
  );
  const { source } = model.edges[0];
  const mark = (now: ModelRecord, symbol: '#' | '*') => {
    const items = attributesOf(now, source).map((item) =>
      item.physicalName === 'code' ? { ...item, ...marksOf(symbol, item) } : item,
    );
    return pressEnter(changeAttributes(now, source, items));
  };
  // module stays an identifier all the time; only code goes and returns. It must come back to the
  // column code of users, not to a doubled one.
  expect(keysOf(mark(mark(model, '*'), '#'))).toBe('module,code');
});
