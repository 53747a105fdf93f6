/** Writes a PDF file of one page with the given lines, the first as its title. */
export function writePdf([title = '', ...lines]: string[]): Buffer {
  const shown = lines.map((line) => `(${toPdfText(line)}) Tj T*`).join('\n');
  // The title is drawn at 20 points, then the text drops 36 points and changes to 11. `TL` sets
  // the line distance of 16 points by which each `T*` moves down.
  const text = `BT /F1 20 Tf 60 760 Td (${toPdfText(title)}) Tj /F1 11 Tf 16 TL 0 -36 Td\n${shown}\nET`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R
      /Resources << /Font << /F1 5 0 R >> >> >>`,
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ];
  let file = '%PDF-1.4\n';
  const offsets = objects.map((object, index) => {
    // The xref table needs byte offsets. The string length serves as one because `latin1` writes
    // one byte for each UTF-16 unit.
    const offset = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${offset}`.padStart(10, '0');
  });
  const start = file.length;
  // Readers expect xref entries of exactly 20 bytes, hence the padded offsets and the space before
  // each line break.
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  file += offsets.map((offset) => `${offset} 00000 n \n`).join('');
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`;
  return Buffer.from(file, 'latin1');
}

function toPdfText(text: string): string {
  // Parentheses delimit a PDF string and a backslash escapes, so each gets a backslash before it.
  return text.replace(/[\\()]/g, '\\$&');
}
