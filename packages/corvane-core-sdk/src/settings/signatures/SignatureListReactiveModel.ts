import { type BasicError, type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { ReactiveModel } from 'corvane-utils';
import type { BaseDeps } from '../../base/baseDeps.ts';
import type { GlobalConfigSDK } from '../../globalConfig/createGlobalConfigSDK.ts';
import type { BodyText } from '../../mail/compose/body/defaultBody.ts';
import {
  BusinessSignatureListReactiveModel,
  type BusinessSignatureListValue,
} from './BusinessSignatureListReactiveModel.ts';
import {
  PersonalSignatureListReactiveModel,
  type PersonalSignatureListValue,
} from './PersonalSignatureListReactiveModel.ts';
import type {
  PersonalSignatureEntry,
  SignatureDefaultChange,
  SignatureEntry,
  SignatureSourceType,
} from './signatureEntries.ts';

interface SignatureSources {
  personalSignatureListReactiveValue: PersonalSignatureListValue;
  businessSignatureListInfoReactiveValue?: BusinessSignatureListValue;
}

export interface SignatureListValue {
  personalSignatureList: PersonalSignatureEntry[];
  businessSignatureList: SignatureEntry<'business'>[];
  newMailSignature?: { type: SignatureSourceType; id: string };
  replyMailSignature?: { type: SignatureSourceType; id: string };
  /** The organisation forbids personal signatures. */
  businessSignatureOnly: boolean;
  isLoading: boolean;
  error?: BasicError;
}

/** All signatures of an account, and the default of each slot. */
export class SignatureListReactiveModel extends ReactiveModel<
  SignatureSources,
  SignatureListValue
> {
  readonly #personal: PersonalSignatureListReactiveModel;
  readonly #business: BusinessSignatureListReactiveModel | undefined;
  readonly #stopReactive: () => void;

  constructor(deps: BaseDeps & Pick<GlobalConfigSDK, 'getSystemEnvRM'>) {
    super({
      initValue: { personalSignatureListReactiveValue: { isLoading: true } },
      modelTransformer: combine,
    });
    this.#personal = new PersonalSignatureListReactiveModel(deps);
    if (deps.getSystemEnvRM().value.env.booleanConfig?.businessSignatureEnable) {
      this.#business = new BusinessSignatureListReactiveModel(deps);
    }
    this.#stopReactive = this.#startReactive();
  }

  async reload(): Promise<void> {
    await Promise.all([this.#personal.reload(), this.#business?.reload()]);
  }

  setPersonalSignatureDefaultType(change: SignatureDefaultChange) {
    return this.#personal.setPersonalSignatureDefaultType(change);
  }

  async getWebMailSignatureContent(
    signature: Parameters<PersonalSignatureListReactiveModel['fetchWebMailSignature']>[0],
  ): Promise<EitherResult<BodyText>> {
    if (this.value.businessSignatureOnly) return businessSignatureOnlyError();
    return this.#personal.fetchWebMailSignature(signature);
  }

  getPallMailSignatureHTMLContent(signature: { id: string }): EitherResult<string> {
    if (this.value.businessSignatureOnly) return businessSignatureOnlyError();
    return this.#personal.getPallMailSignatureHTMLContent(signature);
  }

  getBusinessSignatureHTMLContent(signature: { id: string }): EitherResult<string> {
    if (this.#business) return this.#business.getBusinessSignatureHTMLContent(signature);
    const code = GlobalErrCode.SETTINGS_BUSINESS_SIGNATURE_NOT_ENABLED;
    return err({ code, reason: 'business signature not enabled' });
  }

  override deactivate(): void {
    this.#stopReactive();
  }

  #startReactive(): () => void {
    const update = () =>
      this.setValue({
        personalSignatureListReactiveValue: this.#personal.value,
        businessSignatureListInfoReactiveValue: this.#business?.value,
      });
    update();
    const stopPersonal = this.#personal.onUpdate(update);
    const stopBusiness = this.#business?.onUpdate(update);
    return () => {
      stopPersonal();
      stopBusiness?.();
    };
  }
}

/** The user's own default wins over the organisation's, unless personal signatures are forbidden. */
function combine({
  personalSignatureListReactiveValue: personal,
  businessSignatureListInfoReactiveValue: business,
}: SignatureSources): SignatureListValue {
  const businessSignatureOnly = business?.value?.businessSignatureOnly ?? false;
  const personalSignatureList = businessSignatureOnly ? [] : (personal.entries ?? []);
  const businessSignatureList = business?.value?.entries ?? [];
  const findDefault = (flag: 'isNewDefault' | 'isResponseDefault') => {
    const entry = [...personalSignatureList, ...businessSignatureList].find((each) => each[flag]);
    return entry && { type: entry.sourceType, id: entry.id };
  };
  return {
    personalSignatureList,
    businessSignatureList,
    businessSignatureOnly,
    newMailSignature: findDefault('isNewDefault'),
    replyMailSignature: findDefault('isResponseDefault'),
    isLoading: Boolean(personal.isLoading || business?.isLoading),
    error: personal.error ?? business?.error,
  };
}

function businessSignatureOnlyError() {
  return err({
    code: GlobalErrCode.SETTINGS_BUSINESS_SIGNATURE_ONLY,
    reason: 'business signature only, personal signature not enabled',
  });
}
