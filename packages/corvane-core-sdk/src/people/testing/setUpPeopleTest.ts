import { connectTestSdk, startTestSdk, type TestSdk } from 'corvane-testing/node';
import { afterEach, beforeEach, vi } from 'vitest';
import { settledValue } from '../lookupCache.ts';

/** Waits for a model's load, and goes on listening as an open view would. */
export const settled: typeof settledValue = (model) => {
  model.onUpdate(() => undefined);
  return settledValue(model);
};

export const at = (localPart: string) => `${localPart}@northmere.example`;

/** Gives each test a new service with Clara signed in, and Jonas on request. */
export function setUpPeopleTest() {
  let clara: TestSdk;
  let jonas: Awaited<ReturnType<typeof connectTestSdk>> | undefined;
  beforeEach(async () => {
    clara = await startTestSdk();
  });
  afterEach(async () => {
    vi.useRealTimers();
    jonas?.dispose();
    jonas = undefined;
    await clara.stop();
  });
  return {
    get clara() {
      return clara;
    },
    get people() {
      return clara.sdk.peopleSDK;
    },
    async connectJonas() {
      jonas = await connectTestSdk(clara.service, at('jonas.adeyemi'));
      return jonas;
    },
    failNext(request: Parameters<TestSdk['service']['control']['failNext']>[0]['request']) {
      clara.service.control.failNext({ request, failure: { status: 400 } });
    },
  };
}

/** Moves the wall clock, by which caches age, and leaves timers alone. */
export function advanceClock(milliseconds: number): void {
  if (!vi.isFakeTimers()) vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime(Date.now() + milliseconds);
}
