/*
 * Holds the action types that connect the menu's entries with the code that runs them.
 */
import { selectAll } from '../core/actions.ts';

export const ACTION_PASTE = 'contextMenu:paste';
/** Pastes in the format of the text around. */
export const ACTION_PASTE_MATCH = 'contextMenu:pasteMatch';
export const ACTION_PASTE_TEXT = 'contextMenu:pasteText';
export const ACTION_COPY = 'contextMenu:copy';
export const ACTION_CUT = 'contextMenu:cut';
export const ACTION_DELETE = 'contextMenu:delete';
export const ACTION_SELECT = 'contextMenu:select';
/**
 * Taken from the core action, so the entry and that action share one type.
 */
export const ACTION_SELECT_ALL: string = selectAll.createAction().type;
