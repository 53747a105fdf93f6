const cell = 'border:1px solid #b8bec9;padding:6px 10px;';

/**
 * Inline styles by tag, since mail bodies carry no style sheets. Text has no colours of its own, so
 * that it is legible on a light and on a dark background.
 */
export const markdownStyleMap: Readonly<Partial<Record<string, string>>> = {
  p: 'margin:0 0 12px;line-height:1.6;',
  h1: 'margin:20px 0 10px;font-size:22px;line-height:1.3;font-weight:600;',
  h2: 'margin:18px 0 8px;font-size:18px;line-height:1.3;font-weight:600;',
  h3: 'margin:16px 0 8px;font-size:16px;line-height:1.3;font-weight:600;',
  h4: 'margin:14px 0 6px;font-size:14px;line-height:1.4;font-weight:600;',
  ul: 'margin:0 0 12px;padding-left:24px;line-height:1.6;',
  ol: 'margin:0 0 12px;padding-left:24px;line-height:1.6;',
  li: 'margin:0 0 4px;',
  blockquote: 'margin:0 0 12px;padding:0 0 0 12px;border-left:3px solid #b8bec9;',
  hr: 'margin:16px 0;border:0;border-top:1px solid #b8bec9;',
  table: 'margin:0 0 12px;border-collapse:collapse;',
  th: `${cell}font-weight:600;text-align:left;`,
  td: cell,
  img: 'max-width:100%;',
};
