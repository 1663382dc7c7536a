/*
 * Turns a number of items into page buttons and reports the page that a click leads to. Every
 * target passes through `clamp`, so arrows and jumps may aim past the ends. The page is also kept
 * here, so the pager moves on even if the caller leaves `currentPage` unchanged.
 */
import { ChevronLeft, ChevronRight, Ellipsis } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './classNames';
import { pagesAround } from './pagesAround';
import { useFollowed } from './useFollowed';
import { useThemeColors } from './useThemeColors';

const JUMP = 5;

export interface PaginationProps extends Omit<ComponentProps<'nav'>, 'onChange'> {
  total?: number;
  pageSize?: number;
  currentPage?: number;
  onChange?: (page: number) => void;
  displayTotal?: boolean;
}

/** Leafs through a long list. */
export function Pagination({
  total = 5,
  pageSize = 1,
  currentPage = 1,
  onChange,
  displayTotal = false,
  className,
  style,
  ...rest
}: PaginationProps) {
  const colors = useThemeColors();
  const [wanted, setWanted] = useFollowed(currentPage);
  // 95 items at 10 a page make 10 pages. 0 items at 0 a page give NaN, which becomes 0.
  const count = Math.ceil(total / pageSize) || 0;
  // With no pages this still gives 1, so both arrows lead to the current page and are disabled.
  const clamp = (page: number) => Math.max(1, Math.min(page, count));
  const current = clamp(wanted);
  const between = pagesAround(current, count);

  // `content` equals `page` only for numbered buttons. So only they can be marked as current, and
  // only arrows and jumps are disabled when they lead nowhere.
  const button = (page: number, label: string, content: ReactNode = page) => (
    <button
      key={label}
      type="button"
      className="pagination-page"
      aria-label={label}
      aria-current={content === current ? 'page' : undefined}
      disabled={content !== page && clamp(page) === current}
      onClick={() => {
        // The current page's number stays enabled, so its click has to be ignored here.
        if (clamp(page) === current) return;
        setWanted(clamp(page));
        onChange?.(clamp(page));
      }}
    >
      {content}
    </button>
  );
  const numbered = (page: number) => button(page, `${page}쪽`);

  return (
    <nav
      aria-label="쪽 이동"
      {...rest}
      className={classNames('pagination', className)}
      style={{ ...colors, ...style }}
    >
      {displayTotal && <span className="pagination-total">Total {total} Items</span>}
      {button(current - 1, '이전', <ChevronLeft />)}
      {count > 0 && numbered(1)}
      {(between[0] ?? 2) > 2 && button(current - JUMP, `${JUMP}쪽 앞으로`, <Ellipsis />)}
      {between.map(numbered)}
      {(between.at(-1) ?? count) < count - 1 && button(current + JUMP, `${JUMP}쪽 뒤로`, <Ellipsis />)}
      {count > 1 && numbered(count)}
      {button(current + 1, '다음', <ChevronRight />)}
    </nav>
  );
}
