import type { FocusEvent, KeyboardEvent, ReactNode } from 'react';
import { type Components, Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import { RowHeight } from './ContactItem.tsx';
import { type EmptyState, ListEnd, type ListState, NoRows, useLoadAtEnd } from './paging.tsx';

const Frame = styled.div`
  flex: 1;
  min-height: 0;
  padding-top: 4px;
`;

// The virtual list measures and positions div elements.
const List = styled.div.attrs({ role: 'list' })``;
const Item = styled.div.attrs({ role: 'listitem' })``;

const components = {
  List: ({ context, ...props }) => <List {...props} aria-label={context.label} />,
  Item: ({ context: _context, item: _item, ...props }) => <Item {...props} />,
  Footer: ({ context }) => <ListEnd {...context} />,
} satisfies Components<unknown, ListState & { label: string }>;

const pagingKeys = ['PageUp', 'PageDown', 'Home', 'End'];

const findRows = (frame: Element) => [...frame.querySelectorAll<HTMLElement>('[data-row]')];

function findFirstRow(frame: Element): HTMLElement | undefined {
  const { top } = frame.getBoundingClientRect();
  const shown = findRows(frame).filter((row) => row.getBoundingClientRect().top >= top);
  return shown.find((row) => row.ariaCurrent) ?? shown[0];
}

/** The Tab key leads to the list, of which a screen reader would only read the title. */
function enterRows({ currentTarget: frame, target, relatedTarget }: FocusEvent) {
  const isFromOutside = !frame.contains(relatedTarget);
  if (isFromOutside && target.matches('[data-virtuoso-scroller]'))
    findFirstRow(frame)?.focus({ preventScroll: true });
}

function handleRowKeys(event: KeyboardEvent) {
  const rows = findRows(event.currentTarget);
  const index = rows.findIndex((row) => row.parentElement?.contains(document.activeElement));
  if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
    event.preventDefault();
    const next =
      index >= 0
        ? rows[index + (event.key === 'ArrowDown' ? 1 : -1)]
        : findFirstRow(event.currentTarget);
    next?.focus({ preventScroll: true });
    next?.scrollIntoView({ block: 'nearest' });
  }
  if (pagingKeys.includes(event.key)) {
    // The focused row is about to be unmounted, and would take the focus with it.
    event.currentTarget.querySelector<HTMLElement>('[data-virtuoso-scroller]')?.focus();
  }
  const checkbox = rows[index]?.parentElement?.querySelector('input');
  if (event.key === ' ' && checkbox) {
    event.preventDefault();
    checkbox.click();
  }
}

export interface RowListProps extends ListState, EmptyState {
  label: string;
}

/** A paged, virtualised list of `ListRow`s. Arrows move, Enter opens and Space selects. */
export function RowList<Row>({
  rows,
  getKey,
  renderRow,
  ...state
}: RowListProps & {
  rows: readonly Row[];
  getKey: (row: Row) => string;
  renderRow: (row: Row) => ReactNode;
}) {
  const endReached = useLoadAtEnd(rows.length, state);
  if (rows.length === 0) return <NoRows {...state} />;
  return (
    <Frame onFocus={enterRows} onKeyDown={handleRowKeys}>
      <Virtuoso<Row, RowListProps>
        data={rows}
        context={state}
        components={components}
        fixedItemHeight={RowHeight}
        increaseViewportBy={400}
        computeItemKey={(_, row) => getKey(row)}
        itemContent={(_, row) => renderRow(row)}
        endReached={endReached}
      />
    </Frame>
  );
}
