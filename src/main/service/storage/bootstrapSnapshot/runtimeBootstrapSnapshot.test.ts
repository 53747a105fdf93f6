/*
 * Tests building, storing and loading the bootstrap snapshot against a storage that is a single
 * variable. The tests write through the store or set the variable directly, then look at both the
 * stored text and the loaded value.
 */
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { beforeEach, expect, it } from 'vitest';
import {
  createRuntimeBootstrapSnapshotStore,
  createRuntimeBootstrapSnapshotV1,
  type RuntimeBootstrapSnapshot,
} from '../index.ts';

/**
 * Stands for the one config entry; the tests share it, so it is reset before each of them.
 */
let stored: string | undefined;
const store = createRuntimeBootstrapSnapshotStore({
  getAppConfig: async () => ok(stored),
  setAppConfig: async (_key, value) => {
    stored = value;
    return ok();
  },
});
beforeEach(() => {
  stored = undefined;
});

const url = 'https://mail.example/';
/**
 * `seventh` is no field of the snapshot and must get lost when one is built.
 */
const serverEntryPoint = {
  webmailServer: url,
  coreApiServer: url,
  corVaneGateway: url,
  ssoGateway: url,
  pushGateway: url,
  streamServer: url,
  seventh: url,
};
const summer = { dtStart: { month: 3, day: 29 }, tzoffsetFrom: 60, tzoffsetTo: 120 };
const berlin = { id: 'Europe/Berlin', offset: 3_600_000 };
/**
 * A function, so that each test gets fresh objects that it may change.
 */
const startupInfo = () => ({
  browserSessionKey: 'se55ion',
  environment: { browserSessionKey: 'se55ion', serviceVersion: '13.2.0' },
  userProfile: {
    attachToken: 't0ken',
    timeZone: { ...berlin, daylightcList: [{ ...summer }] },
  },
  domainConfig: {},
});
const build = (info = startupInfo()) =>
  createRuntimeBootstrapSnapshotV1({
    site: 's',
    customConfig: { show_water_mark: 'true' },
    startupInfo: info,
    serverEntryPoint,
  });

it('keeps what a start without network needs, and no key of the session', async () => {
  const info = startupInfo();
  const snapshot = build(info);
  // Changed after the build: if the snapshot shared this object, 'changed' would turn up in the
  // stored text.
  info.environment.serviceVersion = 'changed';
  expect(await store.replace(snapshot)).toEqual(ok());
  // The pattern covers both places of the session key, the attach token, the extra entry point and
  // the later change.
  expect(stored).not.toMatch(/se55ion|t0ken|seventh|changed/);
  expect(await store.load()).toEqual(ok(snapshot));
  expect(snapshot.bootstrapConfig).toEqual({
    environment: { serviceVersion: '13.2.0' },
    userProfile: { timeZone: { ...berlin, daylightcList: [summer] } },
    domainConfig: {},
  });
});

// A version other than 1 is told apart from a missing one: the first is unsupported, the second a
// plain schema error.
it.each([
  ['of a later version', { schemaVersion: 2 }, 'unsupportedVersion'],
  ['without its version', { schemaVersion: undefined }, 'invalidSchema'],
  ['without entry points', { serverEntryPoint: undefined }, 'invalidSchema'],
])('neither reads nor writes a snapshot %s', async (_name, change, reason) => {
  const snapshot = { ...build(), ...change } as RuntimeBootstrapSnapshot;
  expect((await store.replace(snapshot)).value).toEqual({
    code: GlobalErrCode.STORAGE_OP_ERROR,
    reason: `Refuse invalid runtime bootstrap snapshot: ${reason}`,
  });
  expect(stored).toBeUndefined();
  // Written past replace, which has just refused this snapshot, so that load is tested on its own.
  stored = JSON.stringify(snapshot);
  expect(await store.load()).toEqual(ok(undefined));
});

it('takes a damaged text for none', async () => {
  // Cut off before the closing brace, so it cannot be decoded as JSON.
  stored = '{"schemaVersion":1';
  expect(await store.load()).toEqual(ok(undefined));
});
