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

interface Data {
  /** What happens to the received mail. */
  autoForwardAction: AutoForwardAction;
  datalist: readonly AutoForwardTarget[];
}

type Outcome = Promise<EitherResult<undefined>>;

async function fetchTargets({ requestClient }: SettingsDeps): Promise<EitherResult<Data>> {
  const { ValidatedAndEnableAuto, ValidatedAndDisableAuto, ToBeVerifiedAndEnableAuto } =
    AutoForwardStatus;
  const response = await requestClient.request('SettingGeneralGetAutoForwardSettings', {});
  return response.applyOnOk(({ dataList = [] }) => ({
    autoForwardAction: dataList[0]?.action ?? AutoForwardAction.Reserve,
    datalist: dataList.map(({ email, itemId, enabled }) => ({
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
  private readonly writes = createSerialQueue();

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
    return this.enqueue(async () => {
      if (this.find(email)) {
        return err({
          code: GlobalErrCode.AUTO_FORWARD_ACCOUNT_ADD_FAILED_ACCOUNT_ALREADY_EXISTS,
          reason: 'the autoForward account to add already exists',
        });
      }
      const written = await this.setAutoForwardAccounts([
        ...this.value.datalist,
        { email, autoForwardEnable: true },
      ]);
      const loaded = await this.load();
      return loaded.isErr() ? loaded : written;
    });
  }

  delete({ email }: { email: string }): Outcome {
    return this.enqueue(async () => {
      if (!this.find(email)) {
        return notFound(GlobalErrCode.AUTO_FORWARD_ACCOUNT_DEL_FALID_ACCOUNT_NOT_EXISTS, 'delete');
      }
      const datalist = this.value.datalist.filter((target) => target.email !== email);
      const result = await this.setAutoForwardAccounts(datalist);
      if (result.isOk()) this.commit({ datalist });
      return result;
    });
  }

  updateAutoForwardSwitch({ email, auto }: { email: string; auto: boolean }): Outcome {
    return this.enqueue(async () => {
      if (!this.find(email)) {
        const code = GlobalErrCode.AUTO_FORWARD_ACCOUNT_UPDATE_AUTO_SWITCH_FALID_ACCOUNT_NOT_EXISTS;
        return notFound(code, 'update auto switch');
      }
      const before = this.value.datalist;
      const datalist = before.map((target) =>
        target.email === email ? { ...target, autoForwardEnable: auto } : target,
      );
      return this.writeOptimistically(
        () => ({ datalist }),
        () => ({ datalist: before }),
        () => this.setAutoForwardAccounts(datalist),
      );
    });
  }

  changeAutoForwardAction({ action }: { action: AutoForwardAction }): Outcome {
    return this.enqueue(() => {
      const { autoForwardAction, datalist } = this.value;
      return this.writeOptimistically(
        () => ({ autoForwardAction: action }),
        () => ({ autoForwardAction }),
        async () => (datalist.length > 0 ? this.setAutoForwardAccounts(datalist) : ok()),
      );
    });
  }

  async sendVerificationMessage({ email }: { email: string }): Outcome {
    const target = this.find(email);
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

  private find(email: string) {
    return this.value.datalist.find((target) => target.email === email);
  }

  private enqueue(write: () => Outcome): Outcome {
    return this.writes(async () => {
      await this.settled();
      if (this.value.error) {
        void this.load();
        await this.settled();
      }
      return this.value.error ? err(this.value.error) : write();
    });
  }

  private async setAutoForwardAccounts(
    targets: readonly Pick<AutoForwardTarget, 'email' | 'autoForwardEnable'>[],
  ): Outcome {
    const autoForwards = targets.map(({ email, autoForwardEnable }) => ({
      email,
      action: this.value.autoForwardAction,
      enabled: toNumericBoolean(autoForwardEnable),
    }));
    return withoutValue(
      await this.deps.requestClient.request('SettingGeneralSetAutoForwardSettings', {
        requestJson: JSON.stringify({ autoForwards }),
      }),
    );
  }
}
