/**
 * Joins the lines of a text that its sender's program has wrapped (RFC 3676). Such a line ends with
 * a space. A joined paragraph keeps its quote marks only at its start.
 */
export function joinFlowedLines(text: string, { deletesSpaces }: { deletesSpaces: boolean }) {
  const paragraphs: { marks: string; lines: string[] }[] = [];
  let isWrapped = false;
  for (const line of text.split(/\r?\n/)) {
    const [marks = ''] = /^>*/.exec(line) ?? [];
    const content = line.slice(marks.length).replace(/^ /, '');
    const isSignatureStart = content === '-- ';
    const last = paragraphs.at(-1);
    if (isWrapped && last?.marks === marks && !isSignatureStart) last.lines.push(content);
    else paragraphs.push({ marks, lines: [content] });
    isWrapped = content.endsWith(' ') && !isSignatureStart;
  }
  return paragraphs
    .map(({ marks, lines }) => {
      const last = lines.pop() ?? '';
      const wrapped = deletesSpaces ? lines.map((line) => line.slice(0, -1)) : lines;
      const content = [...wrapped, last].join('');
      return marks && content ? `${marks} ${content}` : marks + content;
    })
    .join('\n');
}
