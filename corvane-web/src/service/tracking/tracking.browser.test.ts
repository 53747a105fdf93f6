import { observable } from 'corvane-utils';
import { expect, it, vi } from 'vitest';
import {
  autoLogTarget,
  createAccountServiceVersionContext,
  extractMailAiBins,
  installTelemetry,
  LogType,
  pageTracker,
  type Telemetry,
} from './index.ts';

it('hands early events to the tracker once it has loaded, with their time', () => {
  pageTracker.record({ logKey: 'early', logType: LogType.Click });
  const called: unknown[] = [];
  const collect = new Proxy({} as Telemetry, {
    get: (_telemetry, name) => (argument: unknown) => called.push([name, argument]),
  });
  const uninstall = installTelemetry(collect);
  pageTracker.updateUserId('ann');
  uninstall();
  pageTracker.updateUserId('nobody');
  const early = { logKey: 'early', logType: 'CLK', ts: expect.any(Number) };
  expect(called).toEqual([
    ['record', early],
    ['updateUserId', 'ann'],
  ]);
});

it('keeps the service version and the site on the current account', () => {
  const setCustomDimension = vi.fn();
  const context = createAccountServiceVersionContext({ setCustomDimension });
  const latest = () => JSON.parse(setCustomDimension.mock.lastCall?.[1]);
  const createSource = (serviceVersion: string) => {
    const changes = observable(serviceVersion);
    return {
      changes,
      source: {
        get value() {
          return { env: { serviceVersion: changes.getValue() } };
        },
        onUpdate: changes.subscribe,
      },
    };
  };
  const [a, b] = [createSource('1'), createSource('2')];
  const site = observable('north');
  const releaseFirst = context.registerAccount({ accountId: 'a', source: a.source, site: 'old' });
  context.registerAccount({ accountId: 'a', source: a.source, siteSource: site });
  context.registerAccount({ accountId: 'b', source: b.source });
  expect(setCustomDimension).not.toHaveBeenCalled();

  context.setCurrentAccount('a');
  expect(latest()).toEqual({ serviceVersion: '1', site: 'north' });
  releaseFirst();
  site.setValue('south');
  a.changes.setValue('1.1');
  b.changes.setValue('2.1');
  expect(latest()).toEqual({ serviceVersion: '1.1', site: 'south' });
  context.setCurrentAccount(undefined);
  expect(latest()).toEqual({});
  context.setCurrentAccount('b');
  expect(latest()).toEqual({ serviceVersion: '2.1' });
});

it('writes the automatic-logging attribute in a fixed order', () => {
  expect(autoLogTarget({ c1: 'a&b', whole: false, clk: false, exp: true, itemKey: 'row' })).toEqual(
    {
      'data-autolog': 'key=row&exp=true&clk=false&whole=false&c1=a%26b',
    },
  );
  expect(autoLogTarget({ clk: true, exp: false })).toEqual({});
  expect(() => autoLogTarget({ text: '😀'.slice(0, 1) })).not.toThrow();
});

it("extracts a mail's non-empty AI headers", () => {
  expect(extractMailAiBins({ 'x-tervix-ai-bin3': 'x' })).toEqual({ AiBin3: 'x' });
  expect(extractMailAiBins({ 'x-tervix-ai-bin1': '' })).toBeUndefined();
});
