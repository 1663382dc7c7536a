import { classNames } from './classNames';
import { Skeleton } from './Skeleton';
import { Table } from './Table';

const counted = (count: number) => Array.from({ length: count }, (_, at) => at);

interface LinesSkeletonProps {
  rowCount?: number;
  showTitle?: boolean;
  titleWidth?: string;
  lastLineWidth?: string;
  className?: string;
}

/** Holds the place of a text: a title and its lines, the last one shorter. */
export function LinesSkeleton({
  rowCount = 3,
  showTitle = true,
  titleWidth = '40%',
  lastLineWidth = '60%',
  className,
}: LinesSkeletonProps) {
  return (
    <div className={classNames('flex flex-col gap-4', className)}>
      {showTitle && <Skeleton width={titleWidth} className="mb-2" />}
      {counted(rowCount).map((row) => (
        <Skeleton key={row} width={row === rowCount - 1 ? lastLineWidth : undefined} />
      ))}
    </div>
  );
}

/** Holds the place of a person: picture, name and a line below it. */
export function AvatarLinesSkeleton({ showAvatar = true }: { showAvatar?: boolean }) {
  return (
    <div className="flex items-center gap-3">
      {showAvatar && <Skeleton variant="circle" className="shrink-0" />}
      <div className="flex grow flex-col gap-3">
        <Skeleton width="40%" />
        <Skeleton width="20%" />
      </div>
    </div>
  );
}

interface RowsSkeletonProps {
  rows?: number;
  columns?: number;
  /** Columns, counted from 0, that begin with something round. */
  avatarInColumns?: number[];
}

/** Holds the place of the rows of a table; stands inside it. */
export function RowsSkeleton({ rows = 10, columns = 1, avatarInColumns = [] }: RowsSkeletonProps) {
  return (
    <Table.TBody>
      {counted(rows).map((row) => (
        <Table.Tr key={row}>
          {counted(columns).map((column) => (
            <Table.Td key={column}>
              <span className="flex items-center gap-2">
                {avatarInColumns.includes(column) && (
                  <Skeleton variant="circle" width={30} height={30} className="shrink-0" />
                )}
                <Skeleton />
              </span>
            </Table.Td>
          ))}
        </Table.Tr>
      ))}
    </Table.TBody>
  );
}
