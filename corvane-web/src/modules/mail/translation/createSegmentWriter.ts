import { TRANSLATE_SEGMENT_ATTRIBUTE } from 'corvane-utils/dom';
import { type BodySourceOptions, prepareBodyFragment } from 'mail-html-renderer';
import { linkifyAndMarkPreviewableImages } from '../body/index.ts';

/** Writes translated segments into the rendered body, each once. Segment ids are unique per run. */
export function createSegmentWriter() {
  /** The hosts that still show their source text, by segment id. */
  let hosts = new Map<string | null, Element>();
  let translations: ReadonlyMap<string, string> = new Map();
  let options: BodySourceOptions = {};

  function write() {
    for (const [segmentId, html] of translations) {
      const host = hosts.get(segmentId);
      if (!host) continue;
      hosts.delete(segmentId);
      // The translator's output is as untrusted as the mail.
      host.replaceChildren(...prepareBodyFragment(html, options));
      linkifyAndMarkPreviewableImages(host);
    }
  }

  return {
    setRoot(root: Element, sourceOptions: BodySourceOptions) {
      const marked = [...root.querySelectorAll(`[${TRANSLATE_SEGMENT_ATTRIBUTE}]`)];
      hosts = new Map(marked.map((host) => [host.getAttribute(TRANSLATE_SEGMENT_ATTRIBUTE), host]));
      options = sourceOptions;
      write();
    },
    setTranslations(next: ReadonlyMap<string, string>) {
      translations = next;
      write();
    },
  };
}
