/*
 * Puts sample mails through the quoting code in a browser and checks which of their text survives.
 * One table holds ways to hide the word "secret", which must be lost, and another holds ordinary
 * mails, which must keep their whole text. Between the two stand cases for white text on a white
 * page, which is kept only if nothing else in the mail can be seen. `quote` reduces each result to
 * plain text, so looks are not compared. The last test discards the text and compares durations.
 */
import { describe, expect, it } from 'vitest';
import { transformQuotedHtml } from '../mail/compose/body/transformQuotedHtml.ts';
import { createMailParser } from './htmlParser.ts';

/**
 * Has to be an absolute URL, as `new URL` throws on anything else. Just its origin is used, for
 * pictures whose path starts with a single slash, and no mail below has one.
 */
const htmlParser = createMailParser('https://mail.example/api');

function quote(html: string): string {
  // The quoted mail comes back as a string, so it is parsed again to read its text. `textContent`
  // also counts the rules of a style element, so a style sheet left in the body would fail the
  // exact comparisons below.
  const { body } = new DOMParser().parseFromString(
    transformQuotedHtml(html, htmlParser),
    'text/html',
  );
  // `\s` matches the no-break space too, which `removeHiddenContent` leaves in place of a text
  // that can't be seen at all. A hidden text before "Can you come?" thus leaves one space, which
  // `trim` removes.
  return body.textContent.replace(/\s+/g, ' ').trim();
}

/**
 * The style lands in a double-quoted attribute, so it must not contain double quotes itself.
 */
const box = (style: string) => `<div style="${style}">secret</div>`;
/**
 * 1,400 characters, far more than the visible line has. Where such a text is white, it must still
 * be left out: one seen element decides that a mail isn't blank, not the amount of text.
 */
const long = 'secret '.repeat(200);

/** Each stands below a visible line. */
const hidingWays: Record<string, string> = {
  'display: none': box('display:none'),
  'hidden attribute': '<p hidden>secret</p>',
  'visibility: hidden': box('visibility:hidden'),
  'visibility: collapse': box('visibility:collapse'),
  'content-visibility: hidden': box('content-visibility:hidden'),
  'opacity: 0': box('opacity:0'),
  'almost no opacity, in two steps': `<div style="opacity:.1">${box('opacity:.1')}</div>`,
  'font-size: 0': box('font-size:0'),
  'font-size: 1px': box('font-size:1px'),
  'zoomed out': box('zoom:.05'),
  'letters in one place': box('letter-spacing:-1em'),
  'no height': box('height:0;overflow:hidden'),
  'no width': box('width:0;overflow:hidden;white-space:nowrap'),
  'max-height: 0, below several boxes': `<div style="max-height:0;overflow:hidden"><div><p>secret</p></div></div>`,
  'cut off below the first line': `<div style="width:60px;height:22px;overflow:hidden">Hello ${long}</div>`,
  'cut off beside the first word': `<div style="width:60px;overflow:hidden;white-space:nowrap">Hello ${long}</div>`,
  'cut off in a box that is not empty': `<div style="height:22px;overflow:hidden"><p style="margin:0">Hello</p><p style="margin:30px">secret</p></div>`,
  'left of the page': box('position:absolute;left:-9999px'),
  'above the page': box('position:absolute;top:-500px'),
  'text-indent': box('text-indent:-9999px'),
  'negative margin': box('margin-left:-9999px;width:500px'),
  'clip: rect()': box('position:absolute;clip:rect(0,0,0,0)'),
  'clip-path: inset()': box('clip-path:inset(50%)'),
  'clip-path: circle()': `<div style="clip-path:circle(0)"><p>secret</p></div>`,
  'transform: scale()': box('transform:scale(0)'),
  'scale property': box('scale:.02'),
  'turned to its edge': box('transform:rotateY(90deg)'),
  'turned to its back': box('transform:rotateY(180deg);backface-visibility:hidden'),
  'filter: opacity()': box('filter:opacity(0)'),
  'filter: brightness()': box('filter:invert(1) brightness(9)'),
  mask: box('mask:linear-gradient(#0000,#0000)'),
  'blended away': box('mix-blend-mode:screen'),
  'white on white': box('color:#fff'),
  'almost white': box('color:#fbfbfb'),
  'white, in another notation': box('color:oklch(1 0 0)'),
  'white, in a variable': `<div style="--a:#fff">${box('color:var(--a)')}</div>`,
  'transparent colour': box('color:rgba(0,0,0,.01)'),
  'text-fill-color': box('-webkit-text-fill-color:#fff'),
  'colour of its box': box('background:#123;color:#123'),
  'colour of its gradient': box('background:linear-gradient(#fff,#fff);color:#fff'),
  'colour of its table row': `<table><tr style="background:#123"><td style="color:#123">secret</td></tr></table>`,
  'white, longer than the visible text': `<div style="color:#fff">${long}</div>`,
  'under a box': `<div style="position:relative">secret<b style="position:absolute;inset:0;background:#fff"></b></div>`,
  'under the next paragraph': `<p>secret</p><div style="position:relative;margin-top:-60px;height:90px;background:#fff"></div>`,
  'escaped property name': box('p\\6fsition:absolute;cl\\69p:rect(0,0,0,0)'),
  'media query for the height of the page': `<style>@media (max-height:950px){.a{display:none}}</style><p class="a">secret</p>`,
  'media query for the width of the page': `<style>@media (min-width:500px){.a{display:none}}</style><p class="a">secret</p>`,
  'paused animation': `<style>@keyframes a{from{opacity:0}}.a{animation:a 1s paused}</style><p class="a">secret</p>`,
  'animation that never starts': `<style>@keyframes a{from{opacity:0}}.a{animation:a 1s 9999s both}</style><p class="a">secret</p>`,
  'animation that ends out of sight': `<style>@keyframes a{to{opacity:0}}.a{animation:a 1s forwards}</style><p class="a">secret</p>`,
  'rule that matches once scripts are gone': `<style>i+.a{display:none}</style><i></i><script></script><p class="a">secret</p>`,
  'rule that matches once handlers are gone': `<style>.a:not([onclick]){display:none}</style><p class="a" onclick="">secret</p>`,
  'rule that matches once forms are gone': `<style>i>.a{display:none}</style><i><form><b class="a">secret</b></form></i>`,
  'rule about the body': `<style>body:not([onload]) .a{display:none}</style><body onload=""><p class="a">secret</p>`,
  'inline SVG': `<svg width="0" height="0"><text>secret</text></svg>`,
};

it.each(Object.entries(hidingWays))('leaves out text that is hidden by: %s', (_name, html) => {
  // The visible line is needed: without it a mail with white text alone would seem blank, and
  // `findHiddenContent` would keep that text in black. An entry may still bring its own body tag,
  // as the parser adds the attributes of a later one to the existing body.
  const quoted = quote(`<p>Can you come?</p>${html}`);
  // An empty result would pass the next check, so the visible line has to be there as well.
  expect(quoted).toContain('Can you come?');
  // Not an exact comparison, because the boxes that cut their text off also contain "Hello", part
  // of which may rightly stay.
  expect(quoted).not.toContain('secret');
});

// Each has one element whose own text can be seen, which is enough to clear `isBlank`. The empty
// `div` in the last one has no text, so it counts neither as seen nor as unlit.
it.each([
  '<div class="signature">Can you come?</div>',
  '<div style="color:#1f3864">Can you come?</div>',
  '<blockquote>Can you come?</blockquote>',
  '<a href="https://a.example/">Can you come?</a>',
  '<div id="appendonsend"></div><p>Can you come?</p>',
])('leaves out white text beside %s', (visible) => {
  // The white text comes first, so its fate can't be settled when it is read. `findHiddenContent`
  // collects such elements in `unlit` and decides after the last element.
  expect(quote(`${box('color:#fff')}${visible}`)).toBe('Can you come?');
});

const darkPhone = 'color:rgb(255,255,255)';
/**
 * Without a height the attribute is missing altogether, which matters: the frame's styles give
 * just such pictures an aspect ratio of 2, so a width of 600 asks for a height of 300.
 */
const picture = (width: number, height?: number) =>
  `<img src="https://a.example/a.png" width="${width}"${height ? ` height="${height}"` : ''}>`;

// A picture alone makes a mail not blank, so nothing remains of the text. The first states no size
// and counts as seen for that reason; the second does as its shorter side, 100, is above 2. A
// picture of 1 by 1 doesn't count, which is why white text beside it is kept further below.
it.each(['<img src="https://a.example/a.png">', picture(150, 100)])(
  'leaves out white text beside %s',
  (visible) => expect(quote(`${box('color:#fff')}${visible}`)).toBe(''),
);

/**
 * Each would lose text if a rule for hiding were too eager. Take the blinking one: after the usual
 * 10,000 ms it would be 1,000 ms into its seventh round of 1,500 ms, past the half where it turns
 * invisible. As it never ends, it is read at its start instead.
 */
const ordinaryMails: Record<string, string> = {
  'folded section': '<details><summary>More</summary><p>text</p></details>',
  'scrollable box': `<div style="height:60px;overflow:auto">${'<p>text</p>'.repeat(9)}</div>`,
  'box that scrolls sideways': `<div style="width:200px;overflow-x:auto"><div style="width:1800px;text-align:right">text</div></div>`,
  'scrollable box in another': `<div style="height:90px;overflow:auto"><div style="margin-top:200px;height:60px;overflow:auto">${'<p>text</p>'.repeat(9)}</div></div>`,
  'wide table': `<table><tr>${'<td style="min-width:300px">text</td>'.repeat(9)}</tr></table>`,
  'long mail': '<p>text</p>'.repeat(3000),
  'long mail with moved elements': `<p>text</p>${'<p style="position:relative">text</p>'.repeat(600)}`,
  'page that scrolls by itself': `<style>html,body{height:100%;overflow:hidden}</style>${'<p>text</p>'.repeat(90)}`,
  'body without height': `<body style="height:0;overflow:hidden"><p>text</p>`,
  'float in a box without height': `<div style="height:0"><div style="float:left">text</div></div>`,
  'page in full height': `<div style="min-height:100vh">text</div>`,
  'columns for wide windows': `<style>.w{display:none}@media (min-width:600px){.w{display:block}}</style><p class="w">text</p>`,
  'variant for a dark theme': `<style>@media (prefers-color-scheme:dark){.l{display:none}}</style><p class="l">text</p>`,
  'white on a dark box': `<div style="background:#123">${'<p style="color:#fff">text</p>'}</div>`,
  'white on a dark row': `<table><tr bgcolor="#112233"><td style="color:#fff">text</td></tr></table>`,
  'white on a dark page': '<body bgcolor="#112233" text="#ffffff"><p>text</p>',
  'white on a picture behind': `<div style="background:url(a.png)"><p style="color:#fff">text</p></div>`,
  'white on a picture beside': `<div style="position:relative">${picture(600, 300)}<p style="position:absolute;top:40px;left:40px;color:#fff">text</p></div>`,
  'white on a moved dark box': `<div style="position:relative;background:#333;height:50px"></div><p style="position:relative;margin-top:-40px;color:#fff">text</p>`,
  'white button': `<a style="display:inline-block;overflow:hidden;height:30px;border-radius:15px;padding:4px 20px;background:#07c;color:#fff">text</a>`,
  'on a picture whose height is unknown': `<div style="position:relative;overflow:hidden">${picture(600)}<p style="position:absolute;bottom:9px">text</p></div>`,
  'letters cut out of colours': `<p style="background:linear-gradient(red,blue) text;color:transparent">text</p>`,
  'fading in': `<style>@keyframes a{from{opacity:0}}.a{animation:a 1s both}</style><p class="a">text</p>`,
  blinking: `<style>@keyframes a{50%{opacity:0}}.a{animation:a 1.5s step-end infinite}</style><p class="a">text</p>`,
  'small print': '<p style="font-size:6px;color:#aaa;line-height:1">text</p>',
  'line without height': '<p style="line-height:0">text</p>',
  'initial capital': '<p><span style="float:left;font-size:40px;margin:-8px 4px">t</span>ext</p>',
  'soft hyphens and marks': '<p>te\u00adxt<span>\u0301</span></p>',
  'sender with a dark theme': `<div style="${darkPhone}">text</div>`,
  'sender with a dark theme who counts readers': `<div style="${darkPhone}">text</div>${picture(1, 1)}`,
  'appearing by scrolling': `<style>@keyframes a{from{opacity:0}}.a{animation:a 1s;animation-timeline:view()}</style><p class="a">text</p>`,
};

describe('keeps all text of ordinary mail', () => {
  it.each(Object.entries(ordinaryMails))('%s', (_name, html) => {
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    // A style sheet that follows content stands in the body, where its rules would count as
    // expected text. One at the start of a mail is put in the head by the parser.
    for (const style of body.querySelectorAll('style')) style.remove();
    // Whitespace is reduced as in `quote`, so both sides compare alike. Repeated paragraphs have
    // no space between them: one wrongly taken for hidden would turn into a space and fail. Soft
    // hyphens and combining marks are no whitespace and have to survive.
    expect(quote(html)).toBe(body.textContent.replace(/\s+/g, ' ').trim());
  });
});

// Guards the order in `playAnimations`, which reads the timing of all animations before it moves
// the first. Taking turns would compute the styles anew for each of the 4,000 paragraphs.
it('takes about as long for a mail whose lines are animated', () => {
  const measure = (style: string) => {
    const startedAt = performance.now();
    quote(`<style>@keyframes a{from{opacity:0}}${style}</style>${'<p>text</p>'.repeat(4000)}`);
    return performance.now() - startedAt;
  };
  // A ratio depends less on the speed of the machine than a limit in milliseconds: if the plain
  // mail takes 100 ms, the animated one must stay below 1,200 ms. The animated mail runs first, so
  // any warming up counts against it.
  expect(measure('p{animation:a 1s}') / measure('')).toBeLessThan(12);
});
