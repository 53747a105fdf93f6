import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { AutoForwardAction, AutoForwardStatus, toNumericBoolean } from 'corvane-interface';
import { createSerialQueue } from 'corvane-utils';
import { withoutValue } from '../../base/withoutValue.ts';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

export interface AutoForwardTarget {
  email: string;
  itemId: string;
  /** The target has confirmed. */
  accountValidated: boolean;
  autoForwardEnable: boolean;
}

type Targets = readonly AutoForwardTarget[];

interface Data {
  /** What happens to the received mail. */
  autoForwardAction: AutoForwardAction;
  datalist: Targets;
}

type Outcome = Promise<EitherResult<undefined>>;

async function fetchTargets({ requestClient }: SettingsDeps): Promise<EitherResult<Data>> {
  const { ValidatedAndEnableAuto, ValidatedAndDisableAuto, ToBeVerifiedAndEnableAuto } =
    AutoForwardStatus;
  const response = await requestClient.request('SettingGeneralGetAutoForwardSettings', {});
  return response.applyOnOk(({ dataList = [] }) => ({
    autoForwardAction: dataList[0]?.action ?? AutoForwardAction.Reserve,
    datalist: dataList.map(({ email, itemId = '', enabled }) => ({
      email,
      itemId,
      accountValidated: enabled === ValidatedAndEnableAuto || enabled === ValidatedAndDisableAuto,
      autoForwardEnable:
        enabled === ValidatedAndEnableAuto || enabled === ToBeVerifiedAndEnableAuto,
    })),
  }));
}

const notFound = (code: string, operation: string) =>
  err({ code, reason: `the autoForward account to ${operation} does not exist` });

/**
 * Every write replaces the service's whole list. Writes therefore run one after another, and only
 * on a list that has loaded.
 */
export class AutoForwardReactiveModel extends SettingsModel<Data> {
  readonly #writes = createSerialQueue();

  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: { autoForwardAction: AutoForwardAction.Reserve, datalist: [] },
      fetch: () => fetchTargets(deps),
    });
  }

  fetchAutoForwardAccounts(): Outcome {
    return this.load();
  }

  add({ email }: { email: string }): Outcome {
    return this.#enqueue(async () => {
      if (this.#find(email)) {
        return err({
          code: GlobalErrCode.AUTO_FORWARD_ACCOUNT_ADD_FAILED_ACCOUNT_ALREADY_EXISTS,
          reason: 'the autoForward account to add already exists',
        });
      }
      const written = await this.#changeTargets((targets) => [
        ...targets.filter((target) => target.email !== email),
        { email, itemId: '', accountValidated: false, autoForwardEnable: true },
      ]);
      const loaded = await this.load();
      return loaded.isErr() ? loaded : withoutValue(written);
    });
  }

  delete({ email }: { email: string }): Outcome {
    return this.#enqueue(async () => {
      if (!this.#find(email)) {
        return notFound(GlobalErrCode.AUTO_FORWARD_ACCOUNT_DEL_FALID_ACCOUNT_NOT_EXISTS, 'delete');
      }
      const changed = await this.#changeTargets((targets) =>
        targets.filter((target) => target.email !== email),
      );
      if (changed.isOk()) this.commit(changed.value);
      return withoutValue(changed);
    });
  }

  updateAutoForwardSwitch({ email, auto }: { email: string; auto: boolean }): Outcome {
    return this.#enqueue(async () => {
      if (!this.#find(email)) {
        const code = GlobalErrCode.AUTO_FORWARD_ACCOUNT_UPDATE_AUTO_SWITCH_FALID_ACCOUNT_NOT_EXISTS;
        return notFound(code, 'update auto switch');
      }
      const turn = (targets: Targets) =>
        targets.map((target) =>
          target.email === email ? { ...target, autoForwardEnable: auto } : target,
        );
      const before = this.value.datalist;
      this.patch({ datalist: turn(before) });
      const changed = await this.#changeTargets(turn);
      if (changed.isOk()) this.commit(changed.value);
      else this.patch({ datalist: before });
      return withoutValue(changed);
    });
  }

  changeAutoForwardAction({ action }: { action: AutoForwardAction }): Outcome {
    return this.#enqueue(async () => {
      const { autoForwardAction, datalist } = this.value;
      this.patch({ autoForwardAction: action });
      if (datalist.length === 0) return ok();
      const changed = await this.#changeTargets((targets) => targets, action);
      if (changed.isOk()) this.commit(changed.value);
      else this.patch({ autoForwardAction });
      return withoutValue(changed);
    });
  }

  async sendVerificationMessage({ email }: { email: string }): Outcome {
    const target = this.#find(email);
    if (!target) {
      return notFound(
        GlobalErrCode.AUTO_FORWARD_ACCOUNT_VALIDATE_FAILED_ACCOUNT_NOT_EXISTS,
        'validate',
      );
    }
    return withoutValue(
      await this.deps.requestClient.request('SettingGeneralValidateAutoForwardAccount', {
        id: target.itemId,
        toEmail: email,
      }),
    );
  }

  #find(email: string) {
    return this.value.datalist.find((target) => target.email === email);
  }

  #enqueue(write: () => Outcome): Outcome {
    return this.#writes(async () => {
      await this.settled();
      if (this.value.error) {
        void this.load();
        await this.settled();
      }
      return this.value.error ? err(this.value.error) : write();
    });
  }

  /** Edits the service's own list, because another device may have changed it since it was loaded. */
  async #changeTargets(
    edit: (targets: Targets) => Targets,
    action?: AutoForwardAction,
  ): Promise<EitherResult<Data>> {
    const current = await fetchTargets(this.deps);
    if (current.isErr()) return current;
    const { datalist: targets, autoForwardAction: storedAction } = current.value;
    // The service stores the action with the targets, so without any there is none.
    const fallback = targets.length > 0 ? storedAction : this.value.autoForwardAction;
    const changed: Data = { autoForwardAction: action ?? fallback, datalist: edit(targets) };
    const autoForwards = changed.datalist.map(({ email, autoForwardEnable }) => ({
      email,
      action: changed.autoForwardAction,
      enabled: toNumericBoolean(autoForwardEnable),
    }));
    const requestJson = JSON.stringify({ autoForwards });
    const written = await this.deps.requestClient.request('SettingGeneralSetAutoForwardSettings', {
      requestJson,
    });
    return written.applyOnOk(() => changed);
  }
}
