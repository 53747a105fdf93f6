/*
 * Lays out a list row as a CSS grid with named areas. pickGrid chooses one of six styled grids
 * from the row's modes, and MailListRowLayout fills it with the given slots and hands the pixel
 * values of the geometry to the styles as CSS variables. If the row has a cursorElementId, its
 * cells get ids derived from it. getCellIds builds the same ids from a row id alone, so the cell
 * names used in both places must stay equal.
 */
import { textEllipsisCss } from 'corvane-component';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { nameColumnGrowth, type RowGeometry, type RowModes } from './rowGeometry.ts';

/**
 * An empty slot takes its wrapper with it, except for the name, subject and time cells, which are
 * rendered in any case.
 */
export interface RowSlots {
  /** The element id of the row, if it is the current one. */
  cursorElementId?: string;
  /** What the name of the current row begins with, such as "Unread". */
  states?: string;
  /**
   * Shares one box with the checkbox and isn't rendered while showCheckbox is set.
   */
  mailAvatarNode?: ReactNode;
  mailCheckboxNode?: ReactNode;
  showCheckbox?: boolean;
  mailDisplayNameNode?: ReactNode;
  mailSubjectNode?: ReactNode;
  mailSummaryNode?: ReactNode;
  mailTimeNode?: ReactNode;
  /**
   * Placed with the toolbar icons in one group: inside the subject cell of a multi-line row, in a
   * column of its own in a single-line row.
   */
  mailTagsNode?: ReactNode;
  mailPriorityIconNode?: ReactNode;
  mailStatusIconNode?: ReactNode;
  /** Whether that is a mark such as "Replied", which belongs to the row's name. */
  isStatusInName?: boolean;
  /** The marks at the row's end: important, flag, attachment. */
  mailToolbarIconNode?: ReactNode;
  /**
   * Within a `role="cell"` ancestor, the styles hide it unless that ancestor is hovered, holds the
   * focus or contains an open popup.
   */
  mailToolbarNode?: ReactNode;
  /** A conversation's mail count, after the name. */
  countNode?: ReactNode;
  /** A conversation's expand button, in the gutter of a single-line row. */
  expandNode?: ReactNode;
}

/**
 * The left margin is `--inset`, and the gutter offsets subtract it again, so they count from the
 * row's edge: with an inset of 60px, `.status` is at 11 - 60 = -49px in the grid, which is 11px in
 * the row. `.leading` counts from the grid instead and ends 10px before it, whatever the avatar's
 * size.
 */
const Grid = styled.div`
  position: relative;
  box-sizing: border-box;
  display: grid;
  align-content: center;
  align-items: center;
  column-gap: 8px;
  height: 100%;
  margin-inline: var(--inset) 6px;
  font-size: ${({ theme }) => theme.fontSizeM};
  line-height: 20px;

  &[data-density='Compact'] {
    font-size: 13px;
    line-height: 17px;
  }

  .text {
    ${textEllipsisCss}
    min-width: 0;
  }

  > * {
    display: flex;
    align-items: center;
    gap: 6px;
    min-width: 0;
  }

  .name {
    grid-area: name;
    color: ${({ theme }) => theme.colorTextPrimary};
  }

  .subject {
    grid-area: subject;
  }

  .summary {
    grid-area: summary;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: calc(1em - 1px);
  }

  .time {
    grid-area: time;
    justify-content: end;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-variant-numeric: tabular-nums;
    white-space: nowrap;
  }

  .marks {
    grid-area: marks;
    justify-content: end;
  }

  /* On the highlight, the lightest text has too little contrast. */
  :is([aria-current='true'], [data-checked='true']) > & > :is(.summary, .time) {
    color: ${({ theme }) => theme.colorTextSecondary};
  }

  [data-unread='true'] & .name > .text {
    font-weight: 600;
  }

  [data-unread='true'] & .subject > .text {
    color: ${({ theme }) => theme.colorTextPrimary};
    font-weight: 500;
  }

  mark {
    border-radius: 2px;
    background: ${({ theme }) => theme.colorWarning2};
    color: ${({ theme }) => theme.colorTextPrimary};
  }

  /* The gutter, the avatar and the toolbar are outside the grid. */
  .status,
  .expand,
  .leading {
    position: absolute;
    top: var(--top);
    justify-content: center;
    height: var(--size);
  }

  .status {
    left: calc(11px - var(--inset));
  }

  .expand {
    left: calc(23px - var(--inset));
  }

  .leading {
    left: calc(-10px - var(--size));
    width: var(--size);
  }

  .checkbox {
    position: absolute;
    inset: -4px;
    display: flex;
  }

  .toolbar {
    position: absolute;
    top: calc(var(--top) - 5px);
    right: 6px;
    padding: 2px;
    border-radius: ${({ theme }) => theme.radiusPrimary};
    background: ${({ theme }) => theme.colorBackgroundElevated};
    box-shadow: ${({ theme }) => theme.boxShadowS};
  }

  /* A row that moves away from under the pointer gets no leave event. */
  [role='cell']:not(:hover, :focus-within, :has([data-popup-open='true'])) & .toolbar,
  .toolbar:empty {
    display: none;
  }
`;

/**
 * The first column may shrink to 0, so a long name is cut with an ellipsis instead of pushing the
 * time out. The rule for `.time` uses `~`, which matches later siblings only: the time cell has to
 * stay behind the name cell in the markup.
 */
const MultiLineRow = styled(Grid)`
  grid-template-areas: 'name time' 'subject subject' 'summary summary';
  grid-template-columns: minmax(0, 1fr) auto;

  .subject > .text,
  .summary > .text {
    flex: 1;
  }

  .subject {
    font-size: 13px;
  }

  /* Keeps a conversation's count out from under the hover toolbar. */
  .name:has(> button) ~ .time {
    min-width: 104px;
  }

  .subject > .marks {
    display: flex;
    flex: none;
    align-items: center;
    gap: 6px;
    max-width: 55%;
  }
`;

/**
 * MailListRowLayout sets `--top` inline, which beats a style sheet unless the rule is
 * `!important`. The value centres the avatar: in a box 40px high, a 24px avatar starts at 20 - 12
 * = 8px. The time column has a fixed width, so that the columns before it end at the same place in
 * each row.
 */
const SingleLineRow = styled(Grid)`
  --top: calc(50% - var(--size) / 2) !important;

  grid-template-areas: 'name subject summary marks time';
  grid-template-columns:
    calc(var(--name) + ${nameColumnGrowth}) minmax(0, max-content) minmax(0, 1fr)
    auto 104px;
  border-bottom: 1px solid ${({ theme }) => theme.colorBorderFifth};

  .status {
    left: calc(9px - var(--inset));
  }

  .toolbar {
    top: 50%;
    translate: 0 -50%;
  }
`;

// The earlier generation: a narrower gutter, a smaller avatar and a rule under every row.
const earlierGutter = `
  .status {
    left: calc(7px - var(--inset));
  }

  .leading {
    left: -30px;
    width: 24px;
  }

  .expand {
    display: none;
  }
`;

/**
 * The `.leading` box of this gutter ends at -30 + 24 = -6px, which leaves 6px between avatar and
 * text. Its width has to match the 24 that getAvatarSize returns for these layouts.
 */
const MailMultiLineLayoutV2 = styled(MultiLineRow)`
  ${earlierGutter}
  border-bottom: 1px solid ${({ theme }) => theme.colorBorderFourth};
`;

const MailMultiLineCompactLayout = styled(MailMultiLineLayoutV2)`
  column-gap: 4px;
`;

const MailSingleLineLayoutV2 = styled(SingleLineRow)`
  ${earlierGutter}
  border-bottom-color: ${({ theme }) => theme.colorBorderFourth};
`;

const MailSingleLineCompactLayout = styled(MailSingleLineLayoutV2)`
  column-gap: 4px;
`;

/**
 * Any layout mode other than 'MultiLine' counts as single-line. With the new layout, density
 * doesn't change the grid, as the data-density attribute already adjusts the font. The grids are
 * constants of the module because a styled component created during rendering would be a new type
 * each time and remount the row's content.
 */
function pickGrid({ useNewLayout, layoutMode, densityMode }: RowModes) {
  const isCompact = densityMode === 'Compact';
  if (layoutMode === 'MultiLine') {
    if (useNewLayout) return MultiLineRow;
    return isCompact ? MailMultiLineCompactLayout : MailMultiLineLayoutV2;
  }
  if (useNewLayout) return SingleLineRow;
  return isCompact ? MailSingleLineCompactLayout : MailSingleLineLayoutV2;
}

/** The avatar's diameter; the earlier layouts have room for the small one only. */
export const getAvatarSize = ({ useNewLayout }: RowModes, { avatarSize }: RowGeometry) =>
  useNewLayout ? avatarSize : 24;

/**
 * For the row id 'row-7' and the cell 'name' this gives 'row-7-name'. Without a row id it gives
 * undefined, and React then omits the attribute.
 */
const toCellId = (rowId: string | undefined, cell: string) => rowId && `${rowId}-${cell}`;

/** The cells that name a row, in reading order. */
export const getCellIds = (rowId: string) =>
  ['states', 'name', 'subject', 'status', 'marks', 'time', 'summary']
    .map((cell) => toCellId(rowId, cell))
    .join(' ');

/** Places the parts of a mail, conversation or placeholder row. */
export function MailListRowLayout(props: RowModes & RowSlots & { geometry: RowGeometry }) {
  const { geometry, showCheckbox, mailAvatarNode, mailCheckboxNode } = props;
  const Layout = pickGrid(props);
  const isMultiLine = props.layoutMode === 'MultiLine';
  // CSSProperties has no custom properties, hence the added key type. `--name` is read by the
  // single-line grids alone: a childNameColumnWidth of 100 makes it 132px, before nameColumnGrowth
  // is added.
  const style: CSSProperties & Record<`--${string}`, string> = {
    '--inset': `${geometry.contentInset}px`,
    '--size': `${getAvatarSize(props, geometry)}px`,
    '--top': `${geometry.avatarTop}px`,
    '--name': `${geometry.childNameColumnWidth + 32}px`,
    padding: geometry.contentPadding,
  };
  const cell = (name: string) => ({
    className: name,
    id: toCellId(props.cursorElementId, name),
  });
  // In a multi-line row the marks are inside the subject cell, which already has an id. With one
  // of their own they would be in the row's name twice.
  const marks = (props.mailTagsNode || props.mailToolbarIconNode) && (
    <div className="marks" id={isMultiLine ? undefined : cell('marks').id}>
      {props.mailTagsNode}
      {props.mailToolbarIconNode}
    </div>
  );
  return (
    <Layout data-density={props.densityMode} style={style}>
      {props.mailStatusIconNode && (
        <div className="status" id={props.isStatusInName ? cell('status').id : undefined}>
          {props.mailStatusIconNode}
        </div>
      )}
      {props.expandNode && <div className="expand">{props.expandNode}</div>}
      {(mailAvatarNode || showCheckbox) && (
        <div className="leading">
          {showCheckbox ? <div className="checkbox">{mailCheckboxNode}</div> : mailAvatarNode}
        </div>
      )}
      <div {...cell('name')}>
        {props.cursorElementId && (
          <span hidden id={cell('states').id}>
            {props.states}
          </span>
        )}
        {props.mailDisplayNameNode}
        {props.countNode}
      </div>
      <div {...cell('subject')}>
        {props.mailPriorityIconNode}
        {props.mailSubjectNode}
        {isMultiLine && marks}
      </div>
      {props.mailSummaryNode && <div {...cell('summary')}>{props.mailSummaryNode}</div>}
      {!isMultiLine && marks}
      <div {...cell('time')}>{props.mailTimeNode}</div>
      {props.mailToolbarNode && <div className="toolbar">{props.mailToolbarNode}</div>}
    </Layout>
  );
}
