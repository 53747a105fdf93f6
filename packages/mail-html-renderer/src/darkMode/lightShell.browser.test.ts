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
  const html = `<meta name="color-scheme" content="1"><meta name="COLOR-SCHEME" content="light  only">
    <body style="color-scheme: dark; background: rgb(20, 20, 20)">
    <p style="background: rgb(118, 118, 118)"><p style="background: rgb(117, 117, 117)">
    <p style="background: light-dark(white, black)"><p style="background: light-dark(white, transparent)">
    <p style="background: white linear-gradient(red, blue)">`;
  const mail = renderDocument(html);
  applyMailBodyAutoDarkMode(mail, html, true);
  const marks = [...mail.querySelectorAll('p')].map((block) => block.dataset.mailColorSurface);
  expect(marks).toEqual(['light-0', 'dark-1', 'adaptive-2', undefined, undefined]);
  expect(getComputedStyle(mail.body).filter).toBe('none');
});

it('inverts a preview without taking the inversion from the mail', () => {
  const [mail, preview] = [renderDocument('<p>Mail'), renderDocument('<p>Preview')];
  applyMailBodyAutoDarkMode(mail, '<p>Mail', true)?.(preview);
  for (const { body } of [mail, preview]) expect(getComputedStyle(body).filter).toContain('invert');
});
