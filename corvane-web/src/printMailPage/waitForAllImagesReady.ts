/** Resolves when the image has loaded or failed, or the signal has aborted. */
export async function waitForImageLoaded(
  image: HTMLImageElement,
  signal: AbortSignal,
): Promise<void> {
  if (signal.aborted || image.complete) return;
  const listening = new AbortController();
  await new Promise((resolve) => {
    const options = { signal: listening.signal };
    image.addEventListener('load', resolve, options);
    image.addEventListener('error', resolve, options);
    signal.addEventListener('abort', resolve, options);
  });
  listening.abort();
}

export async function waitForImageReady(
  image: HTMLImageElement,
  signal: AbortSignal,
): Promise<void> {
  await waitForImageLoaded(image, signal);
  if (signal.aborted) return;
  const aborted = new Promise((resolve) =>
    signal.addEventListener('abort', resolve, { once: true }),
  );
  // A broken image must not keep the mail from printing.
  await Promise.race([image.decode().catch(() => undefined), aborted]);
}

/** The print dialog blocks rendering, so images that are not decoded by then print blank. */
export async function waitForAllImagesReady(signal: AbortSignal): Promise<void> {
  const images = findImages(document).filter((image) => image.getAttribute('src'));
  await Promise.all(images.map((image) => waitForImageReady(image, signal)));
}

function findImages(root: ParentNode): HTMLImageElement[] {
  return [...root.querySelectorAll('*')].flatMap((element) => {
    if (element instanceof HTMLImageElement) return element;
    return element.shadowRoot ? findImages(element.shadowRoot) : [];
  });
}
