import { type ControlledPromise, createControlledPromise } from 'corvane-utils';

/** Lets others wait until the home page listens to what it is sent. */
export interface AppStatusReady {
  /** The home page listens. */
  setHomepageLoadDone(): void;
  /** The home page has gone; whoever waits already waits for the next one. */
  resetHomepageLoad(): void;
  homepageLoaded(): Promise<void>;
}

export function createWaitForAppStatusReady(): AppStatusReady {
  let wait: ControlledPromise<void> = createControlledPromise();
  let isDone = false;
  return {
    setHomepageLoadDone() {
      isDone = true;
      void wait.resolve();
    },
    resetHomepageLoad() {
      if (!isDone) return;
      isDone = false;
      wait = createControlledPromise();
    },
    homepageLoaded: () => wait.promise,
  };
}
