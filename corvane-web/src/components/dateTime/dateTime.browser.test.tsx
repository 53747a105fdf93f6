import { observable } from 'corvane-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type CoreSDK, CoreSDKProvider } from '#web/hooks/index.ts';
import { getInitials } from '../avatar/getInitials.ts';
import { DateTimeDisplay, hashCode, MailAvatar, PhonePrivacyViewer } from '../index.ts';
import { renderInKit } from '../testing/renderInKit.tsx';

const renderTime = (time: string, showTimeForElse = false) =>
  renderInKit(
    <DateTimeDisplay
      timestamp={Date.parse(`${time}+09:00`)}
      timeZoneId="Asia/Tokyo"
      utcOffsetMinutes={540}
      showTimeForElse={showTimeForElse}
    />,
  );

beforeEach(() => void vi.setSystemTime('2026-01-02T23:59+09:00'));
afterEach(() => void vi.useRealTimers());

it.each([
  ['2026-01-02T00:00', false, '00:00'],
  ['2026-01-01T23:59', false, 'Yesterday 23:59'],
  ['2026-01-03T00:00', false, 'Tomorrow 00:00'],
  ['2025-12-27T00:00', false, 'Dec 27'],
  ['2025-12-26T23:59', false, 'Dec 26, 2025'],
  ['2026-03-01T08:30', true, 'Mar 1, 08:30'],
])("shows %s in the user's zone", async (time, showTime, text) => {
  expect((await renderTime(time, showTime)).container.textContent).toBe(text);
});

it('rolls over when the computer wakes after midnight, and has the full time on hover', async () => {
  const screen = await renderTime('2026-01-02T10:00');
  vi.setSystemTime('2026-01-03T07:00+09:00');
  window.dispatchEvent(new Event('focus'));
  await screen.getByText('Yesterday 10:00').hover();
  await expect.element(page.getByText('Friday, January 2, 2026 at 10:00')).toBeVisible();
});

it('loads missing pictures again when the connection returns', async () => {
  const isSyncFailed = observable(true);
  const accountEndpoint = { apiOrigin: location.origin };
  const onError = vi.fn();
  const avatars = (...names: string[]) => (
    <CoreSDKProvider coreSDK={{ isSyncFailed, accountEndpoint } as unknown as CoreSDK}>
      <div onErrorCapture={onError}>
        {names.map((name) => (
          <MailAvatar key={name} displayName={name} avatarAddr="data:image/png,broken" />
        ))}
      </div>
    </CoreSDKProvider>
  );
  const { rerender } = await renderInKit(avatars('Ada'));
  await expect.poll(() => onError.mock.calls).toHaveLength(1);
  // The second one is known to be missing when it mounts.
  await rerender(avatars('Ada', 'Bo'));
  isSyncFailed.setValue(false);
  await expect.poll(() => onError.mock.calls).toHaveLength(3);
});

it('derives initials and a stable hash for avatars', () => {
  const names = ['Ada M. Byrne (Sales)', "jean-luc o'Neil", '王小明', 'bo@x.example', '"', ''];
  expect(names.map((name) => getInitials(name, 'zed@x.example')).join()).toBe('AB,JO,王,B,Z,Z');
  expect(hashCode('abc')).toBe(96354);
});

it('masks a phone number until it is revealed', async () => {
  const onShow = vi.fn();
  const screen = await renderInKit(
    <PhonePrivacyViewer phone="13812345678" onShowFullNumber={onShow} />,
  );
  expect(screen.container.textContent).toBe('138***678');
  await screen.getByRole('button').click();
  expect(screen.container.textContent).toBe('13812345678');
  expect(onShow).toHaveBeenCalledOnce();
});
