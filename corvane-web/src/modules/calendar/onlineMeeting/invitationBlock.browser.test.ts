/*
 * Checks in a real DOM how a meeting's block and link get into an event's texts and out again. The
 * table covers new meetings, which have a `bodyHtml`, and looked-up ones, which have none.
 */
import { expect, it } from 'vitest';
import { buildOnlineMeetingContent, removeOnlineMeetingContent } from './invitationBlock.ts';

const joinUrl = 'https://meet.example/1';
const block = (html: string) => `<div data-corvane-online-meeting="true" _keep="1">${html}</div>`;
const signature = '<div class="corvane-signature">Clara</div>';
const quoted = `<blockquote>${signature}</blockquote>`;

// The unclosed `<P>` must come back as it is, which shows that an unchanged body isn't serialized
// again. With two blocks and no `bodyHtml`, the last one survives.
it.each([
  [block('a') + signature + block('b'), 'new', block('new') + signature],
  [quoted, 'new', quoted + block('new')],
  ['', '<img src="x" onerror="alert(1)">', block('<img src="x">')],
  [`<P>${block('a')} ${signature}`, undefined, `<P>${block('a')} ${signature}`],
  [signature + block('a') + block('b'), undefined, block('b') + signature],
  [block(signature), undefined, block(signature)],
])('builds %s with %s', (body, bodyHtml, expected) => {
  const location = `Pier 1 ${joinUrl} north`;
  expect(buildOnlineMeetingContent({ body, location, meeting: { bodyHtml, joinUrl } })).toEqual({
    body: expected,
    location: bodyHtml ? `Pier 1 north ${joinUrl}` : location,
  });
});

it("removes the block, and only the meeting's own links from the location", () => {
  const link = (href: string) => `<a href="${href}">join</a>`;
  const body = `<p>Agenda</p>${block(`${link('HTTP://a')}${link('tel:1')}<blockquote>${link('http://b')}</blockquote>`)}`;
  const location = `HTTP://a tel:1 http://b ${joinUrl} ${joinUrl}2`;
  expect(removeOnlineMeetingContent({ body, location, joinUrl })).toEqual({
    body: '<p>Agenda</p>',
    location: `tel:1 http://b ${joinUrl}2`,
  });
});
