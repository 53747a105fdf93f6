import { createClass } from '../class/createClass.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { DeferredStatus } from '../deferred/DeferredStatus.ts';

export interface FileBeanConfig {
  cfg_bean_param?: Record<string, unknown>;
}

/** A file on its way through the processors of an uploader. */
export class FileBean extends createClass({ Implements: [DeferredStatus] }) {
  static override className = 'FileBean';

  declare private __nStep: number;
  declare private __oBeanParam: Record<string, unknown>;
  declare private __oStatusDeferred: Deferred<unknown> | null;
  declare private __oResult: unknown;

  constructor(config: FileBeanConfig = {}) {
    super(config);
  }

  override initialize(config: FileBeanConfig): void {
    super.initialize(config);
    this.__nStep = 0;
    this.__oBeanParam = { ...config.cfg_bean_param };
    this.__oStatusDeferred = new Deferred<unknown>();
    this.__oResult = undefined;
  }

  /** The status deferred then follows this work, and cancelling it cancels the work. */
  appendWorkDeferred<Work extends Deferred<unknown>>(deferred: Work): Work {
    const status = this.__oStatusDeferred;
    this.setWorkDeferred(deferred);
    if (status) {
      status.cfg_canceler = (reason) => deferred.cancel(reason);
      deferred.then(
        (value) => void status.resolve(value),
        (error) => void status.reject(error),
        (update) => void status.progress(update),
      );
    }
    return deferred;
  }

  /** The first processor that has not succeeded yet. */
  getStep(): number {
    return this.__nStep;
  }

  setStep(step: number): void {
    this.__nStep = step;
  }

  /** What the last processor returned, or why one failed. */
  getResult(): unknown {
    return this.__oResult;
  }

  setResult(result: unknown): void {
    this.__oResult = result;
  }

  getBeanParam(key: string): unknown {
    return this.__oBeanParam[key];
  }

  addBeanParam(key: string | null | undefined, value: unknown): void {
    if (key) this.__oBeanParam[key] = value;
  }

  setBeanParam(params: Record<string, unknown> | null | undefined): void {
    Object.assign(this.__oBeanParam, params);
  }

  /** Settles with the first upload. It is null once the bean is disposed. */
  getStatusDeferred(): Deferred<unknown> | null {
    return this.__oStatusDeferred;
  }

  override dispose(): void {
    // Whoever waits for the file learns that it is gone, also when its upload has not started.
    this.__oStatusDeferred?.cancel({ reason: 'DISPOSE_REJECT' });
    this.__oStatusDeferred = null;
    this.__oBeanParam = {};
    this.__oResult = undefined;
    super.dispose();
  }
}
