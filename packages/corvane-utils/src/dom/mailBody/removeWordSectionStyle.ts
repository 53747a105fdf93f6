/** Drops the page sections that word processors write into mails and that disturb printing. */
export function removeWordSectionStyle(html: string): string {
  const container = document.implementation.createHTMLDocument().createElement('div');
  container.innerHTML = html;
  for (const section of container.querySelectorAll<HTMLElement>('div[class*="wordsection" i]')) {
    section.style.removeProperty('page');
    section.className = [...section.classList]
      .filter((name) => !/^wordsection/i.test(name))
      .join(' ');
  }
  return container.innerHTML;
}
