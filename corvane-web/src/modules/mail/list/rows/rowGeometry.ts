/**
 * Computes the sizes and indents of rows from a list's display modes alone, without measuring the
 * page. getRowGeometry translates a list's appearance into the flags of getMailListRowGeometry,
 * which holds the numbers, and getRowHeight builds the full height on top of that result.
 */
export type RowLayoutMode = 'MultiLine' | 'SingleLine';
export type RowDensityMode = 'Standard' | 'Compact';

export interface RowModes {
  layoutMode: RowLayoutMode;
  densityMode: RowDensityMode;
  useNewLayout: boolean;
}

const AVATAR_GAP = 10;
export const NAME_COLUMN_WIDTH = 148;

/** What a wide window adds to the names in single lines, which has room for two people then. */
export const nameColumnGrowth = 'clamp(0px, 15vw - 192px, 96px)';

export type RowGeometry = ReturnType<typeof getMailListRowGeometry>;

/** The sizes and offsets of a row's parts, in pixels. */
export function getMailListRowGeometry({
  layoutMode,
  densityMode,
  useNewLayout,
  hasAvatar,
  hasCheckbox,
  showCheckbox = false,
}: RowModes & { hasAvatar: boolean; hasCheckbox: boolean; showCheckbox?: boolean }) {
  const isCompact = densityMode === 'Compact';
  const isMultiLine = layoutMode === 'MultiLine';
  const avatarSize = isCompact ? 24 : 28;
  // The avatar and the checkbox count as one slot of the same width, so the content is indented
  // once, not twice, if both are there.
  const hasLeadingSlot = hasAvatar || (hasCheckbox && showCheckbox);
  const leadingWidth = hasLeadingSlot ? avatarSize + AVATAR_GAP : 0;
  const gutter = isMultiLine ? 32 : 38 + (hasLeadingSlot ? 0 : 4);
  // For a single line in the new layout at standard density: 38 + 28 + 10 = 76 with an avatar, 38
  // + 4 = 42 without. childNameColumnWidth subtracts this from 202, so indent and column add up to
  // the same in both cases.
  const contentInset = useNewLayout ? gutter + leadingWidth : 54;
  const newRowHeight = isMultiLine && !hasAvatar ? 42 : 46;
  const standardRowHeight = useNewLayout ? newRowHeight : 48;
  const newChildHeight = isMultiLine ? 48 : 36;
  return {
    avatarSize,
    checkboxWidth: avatarSize,
    contentInset,
    childNameColumnWidth: useNewLayout ? 202 - contentInset : NAME_COLUMN_WIDTH,
    sendSuccessOffset: hasLeadingSlot ? avatarSize / 2 + AVATAR_GAP : 16,
    rowHeight: isCompact ? 34 : standardRowHeight,
    avatarTop: isCompact ? 9 : 11,
    expandTop: !isCompact && hasAvatar ? 13 : 6,
    contentPadding: isCompact ? '6px 12px 6px 0' : '8px 12px 8px 0',
    childContentHeight: useNewLayout ? newChildHeight : 33,
  };
}

/** How the rows of a list look. */
export interface RowAppearance extends RowModes {
  hideSummary: boolean;
  hideAvatar: boolean;
}

export function getRowGeometry(appearance: RowAppearance, showCheckbox = false): RowGeometry {
  const hasAvatar = !appearance.hideAvatar;
  return getMailListRowGeometry({ ...appearance, hasAvatar, hasCheckbox: true, showCheckbox });
}

/** A row's full height. It never depends on the row's content. */
export function getRowHeight(appearance: RowAppearance): number {
  // rowHeight does not depend on showCheckbox, so entering multi-selection leaves the heights as
  // they are.
  const { rowHeight } = getRowGeometry(appearance);
  if (appearance.layoutMode !== 'MultiLine') return rowHeight;
  // Standard density, new layout, avatar and summary: 46 + 14 + 18 = 78; without the summary 60.
  const summaryHeight = appearance.densityMode === 'Compact' ? 16 : 18;
  return rowHeight + 14 + (appearance.hideSummary ? 0 : summaryHeight);
}
