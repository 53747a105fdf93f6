/** Where a mail shows what, read in the page that renders it. */
export interface MailLayout {
  /** All visible letters, without white space. */
  text: string;
  /** The place of each letter, and the colours that it is read in. */
  letters: { x: number; y: number; color: string; background?: string }[];
  pictures: { source: string; x: number; y: number; width: number; height: number }[];
  /** The URLs of pictures behind the text. */
  backdrops: string[];
}

declare global {
  /** Renders a mail as the reading pane does, without its base styles. */
  var readMailLayout: (html: string, width: number) => Promise<MailLayout>;
}

/** Runs in the page. Mails can't run anything in the frame. */
export function defineReadMailLayout(): void {
  // This doctype selects the limited quirks mode. The mail's own one is cut off below, so that
  // this one decides for each mail.
  const doctype =
    '<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Transitional//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd">';
  // Normal declarations in a layer lose to the mail's own unlayered ones, but an important one in
  // a layer wins even over important ones outside.
  const styles = `<style>@layer {
    body { margin: 0; font: 14px/1.6 sans-serif }
    blockquote:not(.corvane-quote) { margin: 12px 0 !important }
  }</style>`;

  // Climbs to the nearest element that paints a colour. Any alpha below 1 counts as see-through, a
  // picture makes the colour unknown, and white is what the frame itself shows.
  function readBackground(element: Element | null, view: Window): string | undefined {
    for (let each = element; each; each = each.parentElement) {
      const { backgroundColor, backgroundImage } = view.getComputedStyle(each);
      if (backgroundImage !== 'none') return undefined;
      if (!/^rgba\(.*, 0(?:\.\d+)?\)$|^transparent$/.test(backgroundColor)) return backgroundColor;
    }
    return 'rgb(255, 255, 255)';
  }

  globalThis.readMailLayout = async (html, width) => {
    const frame = document.createElement('iframe');
    // Without this token the frame would get an origin of its own and contentDocument would be
    // null.
    frame.sandbox.value = 'allow-same-origin';
    frame.style.cssText = `position: fixed; top: 0; left: 0; width: ${width}px; height: 2000px; border: 0; background: #fff; z-index: 999`;
    document.body.append(frame);
    const { contentDocument: doc, contentWindow: view } = frame;
    if (!doc || !view) throw new Error('The frame has no document.');
    doc.open();
    doc.write(doctype + styles + html.replace(/^\s*<!doctype[^>]*>/i, ''));
    doc.close();
    // Pictures need their size before anything is measured. One that fails to decode must not
    // reject the whole reading.
    await Promise.all([...doc.images].map((image) => image.decode().catch(() => undefined)));

    const layout: MailLayout = { text: '', letters: [], pictures: [], backdrops: [] };
    const backgrounds = new Map<Element, string | undefined>();
    const walker = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT);
    const range = doc.createRange();
    while (walker.nextNode()) {
      const node = walker.currentNode as Text;
      const parent = node.parentElement;
      if (!parent || !/\S/.test(node.data) || parent.matches('style, script, title')) continue;
      const { color, fontSize } = view.getComputedStyle(parent);
      const isShown = parent.checkVisibility({ opacityProperty: true, visibilityProperty: true });
      if (!isShown || Number.parseFloat(fontSize) < 2) continue;
      // Asks has instead of get, because undefined is a valid result for text over a picture.
      if (!backgrounds.has(parent)) backgrounds.set(parent, readBackground(parent, view));
      // Skips characters that show nothing, such as zero-width joiners. The u flag keeps surrogate
      // pairs whole, so the range never covers half a character.
      for (const match of node.data.matchAll(/(?!\p{Default_Ignorable_Code_Point})\S/gu)) {
        range.setStart(node, match.index);
        range.setEnd(node, match.index + match[0].length);
        const { x, y, height, width: letterWidth } = range.getBoundingClientRect();
        if (height === 0 || letterWidth === 0) continue;
        // Only the first UTF-16 unit is kept, so that an index in text is also the index of the
        // letter's entry. Adding both halves of an emoji would shift all later letters.
        layout.text += match[0][0];
        layout.letters.push({ x, y, color, background: backgrounds.get(parent) });
      }
    }
    for (const image of doc.images) {
      const { x, y, width: imageWidth, height } = image.getBoundingClientRect();
      const isShown = image.checkVisibility({ opacityProperty: true, visibilityProperty: true });
      // Leaves out tiny pictures, such as those of 1 by 1 pixel.
      if (!isShown || imageWidth < 3 || height < 3) continue;
      layout.pictures.push({ source: image.currentSrc, x, y, width: imageWidth, height });
    }
    for (const element of doc.querySelectorAll('*')) {
      const { backgroundImage } = view.getComputedStyle(element);
      const isShown =
        backgroundImage.includes('url(') && element.getBoundingClientRect().height > 2;
      if (isShown) layout.backdrops.push(backgroundImage);
    }
    frame.remove();
    return layout;
  };
}
