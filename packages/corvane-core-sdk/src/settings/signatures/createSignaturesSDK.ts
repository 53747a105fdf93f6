import { bindDeps } from '../../base/bindDeps.ts';
import { keepModel } from '../../base/keepModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { SignatureListReactiveModel } from './SignatureListReactiveModel.ts';
import { getDefaultSignatureContent, getSignatureContent } from './signatureContent.ts';
import {
  removeSignature,
  saveBusinessSignatureInfo,
  saveSignature,
} from './signatureOperations.ts';

export function createSignaturesSDK(deps: SdkDeps) {
  return {
    getSignatureListRM: keepModel(deps, () => new SignatureListReactiveModel(deps)),
    ...bindDeps(deps, {
      getSignatureContent,
      getDefaultSignatureContent,
      savePersonalSignature: saveSignature,
      removePersonalSignature: removeSignature,
      saveBusinessSignatureInfo,
    }),
  };
}
