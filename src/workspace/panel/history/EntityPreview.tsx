/*
 * Draws a small card for one entity from the node and attribute groups it is given, without
 * reading the store, so it can show a past state as well as the present one. At most MAX_ROWS
 * attributes are listed and the rest are only counted.
 */
import type { AttrGroup } from '@/model/records/attributes';
import { namedAttributesOf } from '@/model/records/lookups';
import { textOf } from '@/model/records/names';
import type { DiagramNode } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';

/**
 * With seven named attributes, five rows are drawn and the last line says that 2 more exist; with
 * exactly five that line is absent.
 */
const MAX_ROWS = 5;

/** An entity as it was, with its first attributes. */
export function EntityPreview({ node, attrs }: { node: DiagramNode; attrs: AttrGroup[] }) {
  const items = namedAttributesOf({ attrs }, node.id);
  return (
    <div className="history-preview">
      <h6 className="truncate">{textOf(node.data.entityName) || '(이름 없음)'}</h6>
      <ul>
        {items.slice(0, MAX_ROWS).map((item) => {
          // Either mark is enough to make a key, and both are drawn as the same red #.
          const isKey = item.isIdentifier || item.symbol === '#';
          return (
            <li key={item.id}>
              <span
                className={classNames('w-3 shrink-0', isKey && 'font-bold text-red-600 dark:text-red-400')}
              >
                {isKey ? '#' : item.symbol || 'o'}
              </span>
              <span className="min-w-0 grow truncate">
                {item.text || textOf(item.attrName) || textOf(item.attributeName)}
              </span>
              <span className="max-w-1/3 truncate text-quiet">{item.domainName || item.dataTypeCn}</span>
            </li>
          );
        })}
      </ul>
      {items.length === 0 && <p>속성 없음</p>}
      {items.length > MAX_ROWS && <p>... 외 {items.length - MAX_ROWS}개 속성</p>}
    </div>
  );
}
