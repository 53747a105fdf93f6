/*
 * Takes one mail through the preparing steps, puts the result into the page, and then links,
 * highlights and changes it there. Each step works on what the one before it returned, so the test
 * also covers how they fit together. Requests are read from the browser over its DevTools
 * protocol, which shows that preparing the mail loads nothing and that its images load once it is
 * inserted.
 */
import type {} from '@vitest/browser-playwright';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { cdp } from 'vitest/browser';
import { processHtmlNbsp } from '../../mailText/index.ts';
import {
  convertEmailAndUriToLinks,
  createHighlightKeywordsObserver,
  htmlMailContentPurgeStyle,
  htmlTextResolver,
  mailTranslateHtmlResolver,
  preProcessMailRelativeImage,
  removeWordSectionStyle,
  replaceCidWithUrlInHtml,
  TRANSLATE_SEGMENT_ATTRIBUTE,
} from './index.ts';

/**
 * The style sheets, the script and the images would each cause a request if the mail were parsed
 * in a live document, and the handlers and the inline script would set `mailRan`.
 */
const mail = `<html><head>
  <style>@import url("https://tracker.example/import.css"); p { position: fixed; color: navy }</style>
  <link rel="stylesheet" href="https://tracker.example/linked.css">
  <script src="https://tracker.example/script.js"></script>
</head><body>
  <div class="WordSection1 note" style="page: WordSection1; color: teal">
    <p>Dear&nbsp;&nbsp;Ann, write to <b>bob@firma.example</b> or see www.firma.example/plan today.</p>
    <img src="cid:logo@mail"><img src="/attachment/photo.png"><img src="//tracker.example/pixel.png">
    <table><tr><td class="__tervix_node_has_bgimage" style="background-image: url('/back.png')">Plan</td></tr></table>
    <img src="x:" onerror="mailRan = true"><svg onload="mailRan = true"></svg>
    <script>mailRan = true</script>
  </div>
</body></html>`;

declare global {
  // Only a `var` declared here becomes a property of `globalThis`; `let` or `const` would not.
  var mailRan: boolean;
}

const requested: string[] = [];
const note = ({ request }: { request: { url: string } }) => {
  // The filter keeps the requests of the test runner itself out of the list.
  if (request.url.includes('.example/')) requested.push(request.url);
};

beforeEach(async () => {
  globalThis.mailRan = false;
  // The listener holds on to this one array, so it is emptied and not replaced.
  requested.length = 0;
  // Listening starts before the events are switched on, so that none is missed.
  cdp().on('Network.requestWillBeSent', note);
  await cdp().send('Network.enable');
});

afterEach(() => cdp().off('Network.requestWillBeSent', note));

it('prepares, links, highlights and translates a mail without loading any of it early', async () => {
  const purged = htmlMailContentPurgeStyle(mail, [{ property: 'position', value: 'fixed' }]);
  const absolute = preProcessMailRelativeImage({
    mailBody: removeWordSectionStyle(processHtmlNbsp(purged)),
    absoluteUrlPrefix: 'https://service.example/api/',
  });
  const prepared = replaceCidWithUrlInHtml({
    html: absolute,
    cidToUrlMap: new Map([['logo@mail', 'https://service.example/logo.png']]),
  });
  const { segments, markedHtml } = mailTranslateHtmlResolver(prepared, { segmentIdPrefix: 'r1' });
  // The empty list fits no mail with text and changes nothing; the call is here so that this
  // parser too is watched for requests.
  htmlTextResolver(markedHtml).applyTexts([]);
  // Whatever the mail had requested by now would be reported before this image.
  new Image().src = 'https://control.example/';
  await expect.poll(() => requested).toEqual(['https://control.example/']);
  expect(globalThis.mailRan).toBe(false);

  const body = document.createElement('div');
  body.innerHTML = markedHtml;
  document.body.append(body);
  // Requests may come in any order and others may join them, so the list only has to contain
  // these. The pixel's URL takes its scheme from the page and is matched by its end.
  await expect
    .poll(() => requested)
    .toEqual(
      expect.arrayContaining([
        'https://service.example/logo.png',
        'https://service.example/attachment/photo.png',
        'https://service.example/back.png',
        expect.stringMatching('//tracker.example/pixel.png$'),
      ]),
    );

  const section = body.querySelector<HTMLElement>('.note');
  expect(section?.className).toBe('note');
  expect(section?.getAttribute('style')).toBe('color: teal;');
  expect(getComputedStyle(body.querySelector('p') ?? body).position).toBe('static');

  expect(segments.map(({ segmentId }) => segmentId)).toEqual(['r1s1', 'r1s2']);
  const hostOf = (segmentId = '') =>
    body.querySelector(`[${TRANSLATE_SEGMENT_ATTRIBUTE}="${segmentId}"]`);
  // Of the two non-breaking spaces in the mail the second has become a plain one, and the `b`
  // element doesn't split the sentence into two segments.
  expect(segments.map(({ segmentId }) => hostOf(segmentId)?.textContent)).toEqual([
    'Dear\u00a0 Ann, write to bob@firma.example or see www.firma.example/plan today.',
    'Plan',
  ]);

  convertEmailAndUriToLinks(body);
  expect([...body.querySelectorAll('a')].map((link) => link.getAttribute('href'))).toEqual([
    'mailto:bob@firma.example',
    'http://www.firma.example/plan',
  ]);

  const highlighter = createHighlightKeywordsObserver({
    keywords: ['PLAN'],
    htmlElement: body,
    highlightStyle: { backgroundColor: 'yellow' },
  });
  const highlighted = () => [...CSS.highlights.values()].map((highlight) => highlight.size);
  // One hit is the end of the web address, the other is the table cell, both in spite of the
  // capitals in the keyword.
  expect(highlighted()).toEqual([2]);

  const host = hostOf(segments[1]?.segmentId);
  // The cell's single `Plan` gives way to two, so together with the address there are three.
  if (host) host.innerHTML = 'Der <i>Plan</i> und noch ein Plan';
  await expect.poll(highlighted).toEqual([3]);
  highlighter.dispose();
  expect(highlighted()).toEqual([]);
  body.remove();
});
