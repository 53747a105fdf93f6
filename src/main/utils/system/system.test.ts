/*
 * Checks the system helpers with injected readers, platforms and environments, so that no result
 * depends on the machine that runs the tests. The cases cover the device model, the processor
 * architecture, the user agent and the features offered to the tray.
 */
import { expect, it, test } from 'vitest';
import { DEVICE_MODEL_MAX_LENGTH, getDesktopDeviceModel } from './deviceModel.ts';
import { buildDesktopUserAgent, createOsFeatureSet, getActualOsArch } from './index.ts';

// In the second row, the brackets and the semicolon become spaces, which then merge with the
// no-break space. The last row has 65 characters: the cut to 64 leaves a space at the end, and the
// second trim brings it to 63.
test.each([
  ['MacBookPro18,3\n', 'MacBookPro18,3'],
  ['  Pad (2024);\u00a0 Pro\t', 'Pad 2024 Pro'],
  ['华为 MateBook', undefined],
  [`${'x'.repeat(DEVICE_MODEL_MAX_LENGTH - 1)} y`, 'x'.repeat(DEVICE_MODEL_MAX_LENGTH - 1)],
])('reads the device model %j as %j', (text, model) => {
  expect(getDesktopDeviceModel(() => text)).toBe(model);
});

it('has no device model where the system tells none', () => {
  const unreadable = () => {
    throw new Error('no such file');
  };
  expect(getDesktopDeviceModel(unreadable)).toBeUndefined();
});

test.each([
  ['darwin', 'x64', 'arm64'],
  ['darwin', 'arm64', 'arm64'],
  ['win32', 'ia32', 'amd64'],
  ['win32', 'x64', 'x64'],
  ['linux', 'ia32', 'ia32'],
])('finds the processor behind a build for %s on %s', (platform, arch, expected) => {
  // Each row gets this variable and a translated process, so the rows that keep their architecture
  // show where both are ignored.
  const environment = { PROCESSOR_ARCHITEW6432: 'AMD64' };
  const isTranslated = () => true;
  expect(getActualOsArch({ platform, arch, environment, isTranslated })).toBe(expected);
});

const agent = (system: string) => `Mozilla/5.0 (${system}) Chrome/140`;

test.each([
  ['Windows NT 10.0; Win64; x64', 'M1; Windows NT 10.0; Win64; x64'],
  ['M1; Windows NT 10.0', 'M1; Windows NT 10.0'],
  ['Windows NT 10.0; M1', 'M1; Windows NT 10.0'],
  ['M1; X11; M1', 'M1; X11'],
  ['compatible', 'compatible'],
])('puts the device model into (%s)', (before, after) => {
  const built = buildDesktopUserAgent({ userAgent: agent(before), deviceModel: 'M1' });
  expect(built).toBe(agent(after));
  // A second pass must find the model in front and add nothing.
  expect(buildDesktopUserAgent({ userAgent: built, deviceModel: 'M1' })).toBe(built);
});

it('leaves a user agent without a system, or without a model, as it is', () => {
  // It has a semicolon but no parenthesis.
  const plain = 'Corvane/1; x';
  expect(buildDesktopUserAgent({ userAgent: plain, deviceModel: 'M1' })).toBe(plain);
  expect(buildDesktopUserAgent({ userAgent: agent('X11; Linux') })).toBe(agent('X11; Linux'));
  // An unclosed parenthesis still gets the model, directly after the opening.
  expect(buildDesktopUserAgent({ userAgent: 'A (X11; Linux', deviceModel: 'M1' })).toBe(
    'A (M1; X11; Linux',
  );
});

// The last row stands for an unknown system and expects the same as Linux.
test.each([
  ['darwin', false, true, true, true, 'darwin/CorvaneTrayIcon-Template.png'],
  ['win32', true, true, false, true, 'win32/icon@256.ico'],
  ['linux', true, false, false, true, 'common/CorvaneAppIcon1024px.png'],
  ['ohos', true, false, false, false, 'common/CorvaneAppIcon1024px.png'],
  ['freebsd', true, false, false, true, 'common/CorvaneAppIcon1024px.png'],
])('offers on %s what the system can do', (platform, tools, atLogin, hide, quit, icon) => {
  const nothing = () => undefined;
  const features = createOsFeatureSet({
    platform,
    appPath: '/app',
    openLogsFolder: nothing,
    setOpenAtLogin: nothing,
    getOpenAtLogin: () => true,
  });
  expect(features).toMatchObject({
    supportClearCacheInTrayMenu: tools,
    supportOpenLogsFolderInTrayMenu: tools,
    supportHideTrayIcon: hide,
    supportQuitInTrayMenu: quit,
    trayIconPath: `/app/resources/${icon}`,
  });
  // The getter returns true, so undefined can only mean that the switch is absent.
  expect(features.openAtLoginApi?.get()).toBe(atLogin ? true : undefined);
});
