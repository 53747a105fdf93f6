import { convertEmailAndUriToLinks } from 'corvane-utils/dom';

/** Runs on a rendered body, and again on any part of it that was rewritten. */
export function linkifyAndMarkPreviewableImages(root: Element): void {
  convertEmailAndUriToLinks(root);
  for (const image of root.querySelectorAll('img')) {
    if (image.getAttribute('src')) image.style.cursor = 'zoom-in';
  }
}
