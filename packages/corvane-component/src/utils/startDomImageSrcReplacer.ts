export type ImageSrcReplacer = (image: {
  src: string;
  alt?: string;
  img: HTMLImageElement;
}) => Promise<{ url: string; alt?: string }>;

/**
 * Passes every image under `root`, present or added later, through `replacer` once. Returns a
 * function that stops watching; running replacements still finish.
 */
export function startDomImageSrcReplacer({
  root,
  replacer,
  id,
}: {
  root: Element | DocumentFragment;
  replacer: ImageSrcReplacer;
  id: string;
}): () => void {
  const marker = `data-corvane-img-processed-${id}`;

  async function replace(img: HTMLImageElement) {
    const src = img.getAttribute('src');
    if (!src || img.hasAttribute(marker)) return;
    img.setAttribute(marker, 'true');
    const alt = img.getAttribute('alt') ?? undefined;
    const replacement = await replacer({ src, alt, img });
    if (replacement.url !== src) img.setAttribute('src', replacement.url);
    if (replacement.alt && replacement.alt !== alt) img.setAttribute('alt', replacement.alt);
  }

  // A failed replacement leaves its image as it is.
  const replaceAll = () => void Promise.allSettled([...root.querySelectorAll('img')].map(replace));

  replaceAll();
  const observer = new MutationObserver(replaceAll);
  observer.observe(root, { childList: true, subtree: true });
  return () => observer.disconnect();
}
