export const TOOLBAR_SEPARATOR = '|';

/** Hosts rely on its shape: the first separator ends the undo group, "link" the formatting part. */
export const BASIC_TOOLBAR_CONFIG: readonly string[] = [
  ...['undo', 'redo', 'formatPainter', 'clearFormat', '|'],
  ...['fontName', '|', 'fontSize', '|', 'heading', '|'],
  ...['bold', 'italic', 'underline', 'strikethrough', 'textColor', 'bgColor', '|'],
  ...['bullet', 'numbering', 'lineHeight', 'alignLeft', 'textIndent', 'outdent', 'indent', '|'],
  ...['blockquote', 'image', 'table', 'link', 'hr', 'superscript', 'subscript'],
];

/** Split buttons, whose popover has another key than the item. */
export const SPLIT_POPOVER_KEYS_BY_ITEM: Readonly<Record<string, readonly string[]>> = {
  bullet: ['bulletStyle'],
  numbering: ['numberingStyle'],
  alignLeft: ['alignStyle'],
};
