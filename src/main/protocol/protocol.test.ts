import { expect, it, vi } from 'vitest';
import { handleCorvaneDesktopProtocol } from './applicationScheme.ts';
import {
  buildCalendarDelayUrl,
  buildCalendarOpenUrl,
  parseAccountIdFromCalendarUri,
  parseEventIdFromCalendarUri,
} from './notificationUris.ts';
import {
  parseLocalResourceRequest,
  resolveDevServerResourceUrl,
  resolveLocalResourcePath,
} from './resourceScheme.ts';
import { createProtocolRouter } from './router.ts';

it.each([
  ['corvanedesktopres://dist/assets/a.js?v=1', '/app/dist/assets/a.js'],
  ['corvanedesktopres://resources/win32/newMail.png', '/app/resources/win32/newMail.png'],
  ['corvanedesktopres://dist/a%20b.js', '/app/dist/a%20b.js'],
  ['corvanedesktopres://dist/../package.json', undefined],
  ['corvanedesktopres://dist/%2E%2e/package.json', undefined],
  ['corvanedesktopres://dist/..%2fpackage.json', undefined],
  ['corvanedesktopres://dist/x%5c..%5Cy', undefined],
  ['corvanedesktopres://dist/x\\..\\y', undefined],
  ['corvanedesktopres://src/main/index.ts', undefined],
  ['corvanedesktopres://user@dist/a.js', undefined],
  ['corvanedesktopres://dist:80/a.js', undefined],
  ['file:///app/dist/a.js', undefined],
])('the resource %s is the file %s', (url, file) => {
  const request = parseLocalResourceRequest(url);
  expect(request && resolveLocalResourcePath('/app', request)).toBe(file);
});

it('finds resources on the development server', () => {
  const devServerOrigin = 'http://127.0.0.1:5173';
  const find = (root: string) =>
    resolveDevServerResourceUrl({ resourceRequest: { root, pathname: '/a.js' }, devServerOrigin });
  expect(find('dist')).toBe('http://127.0.0.1:5173/dist/a.js');
  expect(find('resources')).toBe('http://127.0.0.1:5173/resources/a.js');
});

it('sends each URL to the first handler of its path, once', () => {
  const router = createProtocolRouter();
  const [open, late] = [vi.fn(), vi.fn()];
  router.registerRoute('/notification/calendar-open', open);
  router.registerRoute('/notification/calendar-open', late);
  router.setupProtocolRouter();
  router.setupProtocolRouter();
  const uri = buildCalendarOpenUrl('corvanedesktop', '50%25 off/1', 'ann b@x.example');
  handleCorvaneDesktopProtocol(uri);
  handleCorvaneDesktopProtocol(buildCalendarDelayUrl('corvanedesktop', '1'));
  handleCorvaneDesktopProtocol('no address');
  expect(open.mock.calls).toEqual([[uri]]);
  expect(late).not.toHaveBeenCalled();
  expect(parseEventIdFromCalendarUri(uri)).toBe('50%25 off/1');
  expect(parseAccountIdFromCalendarUri(uri)).toBe('ann b@x.example');
  expect(parseEventIdFromCalendarUri('corvanedesktop://notification/x?eventId=')).toBeUndefined();
});
