/*
 * Runs the auto-forward model against a test service to check that edits survive failed loads,
 * simultaneous changes, edits from a second device and refused saves. Each test starts its own
 * service through startSettings, gets the model from the settings SDK, and compares its value with
 * the expected targets, in places after a reload that brings in what the service stored. Tests
 * that expect an added target to be accepted call control.passIdentityCheck first.
 */
import { connectTestSdk, unwrap, whenLoaded } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import { errorCodeOf, open, startSettings } from '../testing/startSettings.ts';
import type { AutoForwardReactiveModel } from './AutoForwardReactiveModel.ts';

const home = 'c.whitfield@postbox.example';
const target = 'deputy@outside.example';
/**
 * Reduces the list to pairs of address and switch, so an expectation also fixes the order of the
 * targets.
 */
const switches = ({ value }: AutoForwardReactiveModel) =>
  value.datalist.map(({ email, autoForwardEnable }) => [email, autoForwardEnable]);

it('keeps the existing targets when a target is added after a failed load', async () => {
  const { clara, settings, control, email, failNext } = await startSettings();
  control.passIdentityCheck({ email });
  failNext('SettingGeneralGetAutoForwardSettings', 2);
  const model = await open(settings.getAutoForwardRM());

  expect((await model.changeAutoForwardAction({ action: 'delete' })).isErr()).toBe(true);
  // The list is still unknown after the failed loads, so the change must fail without sending a
  // save. A save built from the empty initial value would wipe out the target that the service
  // already has.
  expect(clara.sent('SettingGeneralSetAutoForwardSettings')).toEqual([]);
  unwrap(await model.add({ email: target }));
  expect(switches(model)).toEqual([
    [home, false],
    [target, true],
  ]);
  // Adding the same address twice is an error, not a second entry and not a silent success.
  expect(errorCodeOf(await model.add({ email: target }))).toMatch(/ALREADY_EXISTS/);
});

it('does not bring a deleted target back with a change made at the same time', async () => {
  const { settings, control, email } = await startSettings();
  control.passIdentityCheck({ email });
  const model = settings.getAutoForwardRM();
  // The three changes start without waiting for each other. The last one switches off a target
  // that exists only once the first has taken effect, so they have to be applied in the order of
  // the calls.
  await Promise.all([
    model.add({ email: target }),
    model.delete({ email: home }),
    model.updateAutoForwardSwitch({ email: target, auto: false }),
  ]);
  await model.reload();
  expect(switches(model)).toEqual([[target, false]]);
});

it('keeps what another device has changed since the list was loaded', async () => {
  const { clara, settings, control, email } = await startSettings();
  control.passIdentityCheck({ email });
  const model = await open(settings.getAutoForwardRM());
  const phone = await connectTestSdk(clara.service, email);
  onTestFinished(phone.dispose);
  unwrap(await model.add({ email: target }));
  const onPhone = phone.sdk.settingsSDK.getAutoForwardRM();
  unwrap(await onPhone.delete({ email: home }));
  unwrap(await onPhone.changeAutoForwardAction({ action: 'asread' }));

  // This model last saw the home target and the old action. Sending that state back whole would
  // undo both changes made on the phone, so the switch has to be applied to the current settings.
  unwrap(await model.updateAutoForwardSwitch({ email: target, auto: false }));
  expect(switches(model)).toEqual([[target, false]]);
  await onPhone.reload();
  expect(onPhone.value).toEqual(model.value);
  expect(model.value.autoForwardAction).toBe('asread');
});

it('takes refused changes back, and refuses a new target without an identity check', async () => {
  const { settings, failNext } = await startSettings();
  const model = await open(settings.getAutoForwardRM());
  const before = model.value;
  // Three failures are queued for four changes. No identity check has been passed here, so the add
  // has to fail without a queued failure of its own.
  failNext('SettingGeneralSetAutoForwardSettings', 3);
  const results = await Promise.all([
    model.updateAutoForwardSwitch({ email: home, auto: true }),
    model.changeAutoForwardAction({ action: 'asread' }),
    model.delete({ email: home }),
    model.add({ email: target }),
  ]);
  expect(results.map((result) => result.isErr())).toEqual([true, true, true, true]);
  expect(model.value).toEqual(before);
});

it('forwards only to a confirmed target, and then applies the action', async () => {
  const { settings, control, email, receive, confirmForwarding } = await startSettings();
  control.passIdentityCheck({ email });
  const model = settings.getAutoForwardRM();
  unwrap(await model.add({ email: target }));
  unwrap(await model.changeAutoForwardAction({ action: 'delete' }));
  expect(await receive('Before consent')).toBeDefined();

  // Subscribing and leaving at once gives the model a viewer that has gone, so the open below
  // counts as a return.
  const leave = model.onUpdate(() => undefined);
  leave();
  await confirmForwarding(target);
  await whenLoaded(await open(model));
  // Returning to the page refreshes it.
  await expect.poll(() => model.value.datalist[1]?.accountValidated).toBe(true);

  expect(await receive('After consent')).toBeUndefined();
  // The array lengths must match as well, so exactly one mail may follow the first outside mail.
  expect(control.readOutsideMails({}).slice(1)).toMatchObject([
    { to: target, subject: 'After consent' },
  ]);
});
