/** Saves a blob, or the content of a URL, through the page's own download. */
export function browserDownloadFileApi(source: string | Blob, fileName = ''): void {
  const link = document.createElement('a');
  link.download = fileName;
  if (typeof source !== 'string') {
    link.href = URL.createObjectURL(source);
    link.click();
    URL.revokeObjectURL(link.href);
    return;
  }
  link.href = source;
  // Otherwise the module layout would close its sliding panel on this click.
  link.dataset.layoutIgnoreClick = '1';
  document.body.append(link);
  link.click();
  link.remove();
}
