const userSelectNone = '-webkit-user-select: none !important; user-select: none !important;';

/** The base style of a mail body in its own frame. */
export const mailBodyFrameSheet = [
  'html, body { font-size: 14px; line-height: 1.666; font-family: Tahoma, Arial, STHeiti, SimSun; border: 0; margin: 0; padding: 0; color: #000000; overflow-wrap: break-word; hyphens: auto; -webkit-font-smoothing: antialiased; }',
  'div, form, input, textarea, span, img, iframe { margin: 0; padding: 0; border: 0; outline: 0; }',
  'a:hover, input { cursor: pointer; }',
  'img { vertical-align: bottom; height: auto; }',
  'blockquote { margin-left: 0; margin-right: 0; padding: 0; border: 0; }',
  'pre { white-space: pre-wrap; }',
  // Covers the descendants too, since a mail's own styles could make them selectable again.
  `.e_unselectable, .e_unselectable * { ${userSelectNone} -webkit-user-drag: none !important; }`,
  '',
].join('\r\n');
