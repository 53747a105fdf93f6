/*
 * Checks the dark mode treatment on real frames, because the outcome depends on computed styles.
 * Each test writes a document, applies the treatment and reads the resulting marks, filters or
 * backgrounds.
 */
import { expect, it, onTestFinished } from 'vitest';
import { applyMailBodyAutoDarkMode } from './applyMailBodyAutoDarkMode.ts';

function renderDocument(html: string): Document {
  const frame = document.body.appendChild(document.createElement('iframe'));
  onTestFinished(() => frame.remove());
  frame.style.colorScheme = 'dark';
  const rendered = frame.contentDocument ?? expect.unreachable();
  rendered.open();
  rendered.write(html);
  rendered.close();
  return rendered;
}

it('pins the opaque blocks of an "only light" mail whose body stays dark', () => {
  // The first meta has no valid scheme and is skipped; the second counts despite its capitals and
  // double space. The grays lie on both sides of the luminance limit of 0.179.
  const html = `<meta name="color-scheme" content="1"><meta name="COLOR-SCHEME" content="light  only">
    <body style="color-scheme: dark; background: rgb(20, 20, 20)">
    <p style="background: rgb(118, 118, 118)"><p style="background: rgb(117, 117, 117)">
    <p style="background: light-dark(white, black)"><p style="background: light-dark(white, transparent)">
    <p style="background: white linear-gradient(red, blue)">`;
  const mail = renderDocument(html);
  applyMailBodyAutoDarkMode(mail, html, true);
  const marks = [...mail.querySelectorAll('p')].map((block) => block.dataset.mailColorSurface);
  // The last two blocks get no mark: one is transparent in one of the schemes, the other has a
  // gradient.
  expect(marks).toEqual(['light-0', 'dark-1', 'adaptive-2', undefined, undefined]);
  expect(getComputedStyle(mail.body).filter).toBe('none');
});

it('inverts a preview without taking the inversion from the mail', () => {
  const [mail, preview] = [renderDocument('<p>Mail'), renderDocument('<p>Preview')];
  applyMailBodyAutoDarkMode(mail, '<p>Mail', true)?.(preview);
  for (const { body } of [mail, preview]) expect(getComputedStyle(body).filter).toContain('invert');
});

it('leaves pictures behind the text and all that lies on them as they are', () => {
  const photo = 'url(data:image/png,photo)';
  const html = `<style>.hero { background: ${photo} } .night { background-color: #000 }</style>
    <p>Plain</p><div class="hero"><img><p style="background: ${photo}">On a photo</p></div>
    <table class="night"><tr><td style="background-image: ${photo}">At night</table>`;
  const mail = renderDocument(html);
  applyMailBodyAutoDarkMode(mail, html, true);
  // Filters of nested elements add up, and two inversions cancel out, so an odd count means that
  // the element looks inverted.
  const isInverted = (selector: string) => {
    let count = 0;
    for (let element = mail.querySelector(selector); element; element = element.parentElement) {
      if (getComputedStyle(element).filter.includes('invert')) count += 1;
    }
    return count % 2 === 1;
  };
  const selectors = ['body > p', '.hero', '.hero img', '.hero p', 'td'];
  expect(selectors.map(isInverted)).toEqual([true, false, false, false, false]);
  const backdropOf = (selector: string) =>
    getComputedStyle(mail.querySelector(selector) ?? expect.unreachable()).backgroundColor;
  // The hero finds no opaque color up to the root and gets white; the cell takes the black of its
  // table.
  expect(['.hero', 'td'].map(backdropOf)).toEqual(['rgb(255, 255, 255)', 'rgb(0, 0, 0)']);

  const letter = renderDocument(`<body style="background: ${photo}"><p>On letter paper`);
  // The source is empty here, so the picture can only be found through the rendered body's style.
  applyMailBodyAutoDarkMode(letter, '', true);
  expect(getComputedStyle(letter.body).filter).toBe('none');
});
