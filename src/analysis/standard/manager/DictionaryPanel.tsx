/*
 * Shows one list of the dictionary as a table with a search field, a button for a new entry and
 * the exchange by CSV file. The entries pass through filterItems, which applies the search and the
 * link to the entry chosen elsewhere together. The panel keeps no state: typing goes up through
 * onSearch and a click on a row through onShow, and both come back as props.
 */
import { Download, Link2, Plus, Search, Upload } from 'lucide-react';
import { useDeferredValue, useMemo } from 'react';
import { pickFile } from '@/core/host/pickFile';
import { type DictionaryItem, type DictionaryList, keyOf } from '@/model/dictionary/standardDictionary';
import { Button, classNames, Input } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import type { Shown } from './DictionaryManager';
import { DICTIONARY_KINDS, DICTIONARY_LISTS, type DictionaryKind } from './dictionaryKinds';
import { downloadList, uploadList } from './exchangeDictionary';
import { filterItems } from './filterItems';

interface Props {
  modelKey: string;
  list: DictionaryList;
  items: DictionaryItem[];
  search: string;
  onSearch: (search: string) => void;
  /** Which entries belong to the one chosen in another list; all without it. */
  belongs: ((item: never) => boolean) | undefined;
  /**
   * Marks the panel as narrowed by an entry of another list, and picks the text for an empty
   * table.
   */
  isLinked: boolean;
  shownKey: string | undefined;
  onShow: (shown: Shown) => void;
}

const SEARCH_MARK = <Search size={14} aria-hidden />;

/**
 * Builds one column of two lines from the three texts of linesOf. A missing name or code becomes a
 * dash, while a missing fact vanishes together with the dot behind it.
 */
function columnOf({ linesOf, legend }: DictionaryKind): ResultColumn<DictionaryItem> {
  return {
    key: 'entry',
    header: legend,
    cell(item) {
      const [name, fact, code] = linesOf(item);
      return (
        <div className="result-two-lines">
          <div>{name || '-'}</div>
          <div>
            {fact && `${fact} · `}
            <span className="font-mono">{code || '-'}</span>
          </div>
        </div>
      );
    },
  };
}

/**
 * Built once when the module loads, so a list hands the same columns to its table on every render.
 */
const COLUMNS = Object.fromEntries(
  DICTIONARY_LISTS.map((list) => [list, [columnOf(DICTIONARY_KINDS[list])]]),
);

/** One list of the dictionary: searched, and narrowed to what belongs to the entry on show. */
export function DictionaryPanel({
  modelKey,
  list,
  items,
  search,
  onSearch,
  belongs,
  isLinked,
  shownKey,
  onShow,
}: Props) {
  const { title, tone } = DICTIONARY_KINDS[list];
  // The field shows what is typed at once, while the filtering follows with a deferred value.
  // Typing thus stays quick in a long list.
  const sought = useDeferredValue(search);
  // The cast undoes the never in the type of belongs. It holds because the manager passes the
  // links of the very list whose items are given here.
  const filtered = useMemo(
    () => filterItems(list, items, sought, belongs as (item: DictionaryItem) => boolean),
    [list, items, sought, belongs],
  );
  const total = items.length.toLocaleString();
  const upload = async () => {
    const file = await pickFile('.csv');
    if (file) await uploadList(modelKey, list, file);
  };
  // A search is named as the reason first, even if a link narrows the list too. The typed text
  // decides here, not the deferred one.
  const emptyText = search ? '검색 결과 없음' : isLinked ? '연관 항목 없음' : '항목 없음';

  return (
    <section
      aria-label={title}
      className={classNames('manager-panel', `manager-${tone}`, isLinked && 'manager-linked')}
    >
      <header>
        <h5>
          {title} ({filtered.length < items.length ? `${filtered.length.toLocaleString()}/${total}` : total})
        </h5>
        {isLinked && (
          <span title="연관 필터링됨" role="img" aria-label="연관 필터링됨">
            <Link2 size={14} aria-hidden />
          </span>
        )}
        <span className="grow" />
        <Button
          size="xs"
          variant="plain"
          title="신규 추가"
          icon={<Plus />}
          onClick={() => onShow({ list, isNew: true })}
        />
      </header>
      <div className="manager-search">
        <Input
          size="xs"
          placeholder="검색..."
          aria-label={`${title} 검색`}
          prefix={SEARCH_MARK}
          value={search}
          onChange={({ target }) => onSearch(target.value)}
        />
        <Button
          size="xs"
          variant="plain"
          title="CSV 업로드"
          icon={<Upload />}
          onClick={() => void upload()}
        />
        <Button
          size="xs"
          variant="plain"
          title="CSV 다운로드"
          icon={<Download />}
          onClick={() => void downloadList(modelKey, list)}
        />
      </div>
      <ResultTable
        label={title}
        rows={filtered}
        columns={COLUMNS[list]}
        rowKey={(item) => keyOf(list, item)}
        rowHeight={46}
        shownKey={shownKey}
        onShow={(item) => onShow({ list, key: keyOf(list, item) })}
        emptyText={emptyText}
      />
    </section>
  );
}
