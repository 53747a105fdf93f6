import type { ITagNavItem } from 'corvane-core-sdk';
import type { TagMenuAction } from '../useViewTagMailsMenuAction.ts';

export interface MultipleTagSelection {
  selectMode: { mode: 'multiple' };
  /** Receives the complete new selection, including ids that the panel doesn't offer. */
  onSelect: (tagIds: readonly string[]) => void;
}

export interface SingleTagSelection {
  selectMode?: { mode: 'single' };
  onSelect: (tagId: string) => void;
}

export interface TagSelectOptions {
  selectedTagIds?: readonly string[];
  /** Half-checked unless selected. */
  indeterminateTagIds?: readonly string[];
  /** Names what is being tagged. A tag that is created for one key is never applied to another. */
  selectionKey?: string;
  tagFilter?: (tag: ITagNavItem) => boolean;
  tagMenuExtraAction?: TagMenuAction;
  showCreateTagEntry?: boolean;
  enableDeleteTag?: boolean;
  /** Gives the panel the background and shadow of a popup. */
  elevated?: boolean;
  popupDataAttributes?: Record<`data-${string}`, string>;
}

export type MailTagSelectProps = TagSelectOptions & (MultipleTagSelection | SingleTagSelection);

export const isMultiple = (
  props: MailTagSelectProps,
): props is TagSelectOptions & MultipleTagSelection => props.selectMode?.mode === 'multiple';
