import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel } from 'corvane-utils';
import type { DomainConfig, SystemEnv, UserImmutableSettings } from './records.ts';

interface LoadState {
  isLoading: boolean;
  error?: BasicError;
}

/** Holds a part of the start-up data; the SDK instance fills it. */
abstract class SeededModel<Value> extends ReactiveModel<Value & LoadState> {
  override deactivate(): void {
    // It subscribes to nothing.
  }
}

export class SystemEnvReactiveModel extends SeededModel<{ env: SystemEnv; inited: boolean }> {
  constructor() {
    super({ initValue: { env: {}, isLoading: true, inited: false } });
  }

  setInitValue(env: SystemEnv): void {
    this.setValue({ ...this.value, env, isLoading: false, inited: true });
  }
}

export class DomainConfigReactiveModel extends SeededModel<{
  domainConfig: DomainConfig;
  inited: boolean;
}> {
  constructor() {
    super({ initValue: { domainConfig: {}, isLoading: true, inited: false } });
  }

  setInitValue(domainConfig: DomainConfig): void {
    this.setValue({ ...this.value, domainConfig, isLoading: false, inited: true });
  }
}

export class UserImmutableSettingsReactiveModel extends SeededModel<{
  data: UserImmutableSettings;
}> {
  constructor() {
    super({ initValue: { data: {}, isLoading: true } });
  }

  setInitValue(data: UserImmutableSettings): void {
    this.setValue({ ...this.value, data, isLoading: false });
  }
}
