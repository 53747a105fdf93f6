/** Holds the caret where an element or a line would otherwise be empty. Never part of the mail. */
export const fillChar = '\u200b';

/** What an empty line holds. */
export const fillHtml = '<br>';

/** The style of every block that the editor creates. */
export const blockDefaultStyle = 'margin: 0px;';

export const EDITOR_BODY_CLASS = 'e_editor_body';

/** Marks the selected cells of a table. Never part of the mail. */
export const EDITOR_ITEM_SELECT_CLASS = 'e_editor_item_select';

/** The `div` around a table that lets it scroll sideways. */
export const EDITOR_WRAP_CLASS = 'e_editor_table_wrap';

/**
 * The text that a command inserts at a caret so that it has something to select, and removes again.
 * It is invisible, and unlike `fillChar` it counts as text.
 */
export const MARK_TEXT = '\u2063';

/** Set in the result of `getPositionRelation` when the first node comes after the second. */
export const POSITION_FOLLOWING = 4;
