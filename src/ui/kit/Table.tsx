import { ChevronDown, ChevronsUpDown, ChevronUp } from 'lucide-react';
import {
  type ComponentProps,
  createContext,
  type ElementType,
  type RefAttributes,
  type TdHTMLAttributes,
  useContext,
} from 'react';
import { classNames } from './classNames';
import { useThemeColors } from './useThemeColors';

/** The element that a table made of blocks is drawn with; nothing for a native table. */
const BlockContext = createContext<ElementType | undefined>(undefined);

export interface TableProps extends ComponentProps<'table'> {
  compact?: boolean;
  hoverable?: boolean;
  borderlessRow?: boolean;
  /** Scrolls in a box of its own when larger than its place. */
  overflow?: boolean;
  asElement?: ElementType;
}

export function Table({
  compact = false,
  hoverable = true,
  borderlessRow = false,
  overflow = true,
  asElement: Element = 'table',
  className,
  ...rest
}: TableProps) {
  const isNative = Element === 'table';
  const table = (
    <BlockContext value={isNative ? undefined : Element}>
      <Element
        role={isNative ? undefined : 'table'}
        {...rest}
        className={classNames(
          isNative ? 'table-default' : 'table-flex',
          compact && 'table-compact',
          hoverable && 'table-hover',
          borderlessRow && 'table-borderless',
          className,
        )}
      />
    </BlockContext>
  );
  return overflow ? <div className="overflow-auto">{table}</div> : table;
}

const ROLES = {
  thead: 'rowgroup',
  tbody: 'rowgroup',
  tfoot: 'rowgroup',
  tr: 'row',
  th: 'columnheader',
  td: 'cell',
} as const;

interface PartProps extends TdHTMLAttributes<HTMLElement>, RefAttributes<HTMLElement> {
  asElement?: ElementType;
}

/** A part is drawn like its table: as a native element, or as a block with a class for its role. */
function TablePart({ tag, asElement, className, ...rest }: PartProps & { tag: keyof typeof ROLES }) {
  const block = useContext(BlockContext);
  const Element = asElement ?? block ?? tag;
  const isNative = Element === tag;
  return (
    <Element
      role={isNative ? undefined : ROLES[tag]}
      {...rest}
      className={isNative ? className : classNames(tag, className)}
    />
  );
}

const SORT_MARKS = { asc: ChevronUp, desc: ChevronDown };

/** The sorting of a column, shown in its header. */
function Sorter({ sort = false }: { sort?: false | 'asc' | 'desc' }) {
  const colors = useThemeColors();
  if (sort === false) return <ChevronsUpDown className="size-4 text-gray-400" aria-hidden />;
  const Mark = SORT_MARKS[sort];
  return Mark ? <Mark className="size-4 text-(--theme)" style={colors} aria-hidden /> : null;
}

Table.THead = (props: PartProps) => <TablePart tag="thead" {...props} />;
Table.TBody = (props: PartProps) => <TablePart tag="tbody" {...props} />;
Table.TFoot = (props: PartProps) => <TablePart tag="tfoot" {...props} />;
Table.Tr = (props: PartProps) => <TablePart tag="tr" {...props} />;
Table.Th = (props: PartProps) => <TablePart tag="th" {...props} />;
Table.Td = (props: PartProps) => <TablePart tag="td" {...props} />;
Table.Sorter = Sorter;
