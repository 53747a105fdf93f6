import type { SignatureDefaultType } from 'corvane-interface';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { getDefaultSignatureContent } from '../../../settings/signatures/signatureContent.ts';
import { type BodyText, getMailDefaultBody } from './defaultBody.ts';

interface SignatureChoice {
  signatureType: SignatureDefaultType;
  resolveSignatureTimeoutMS?: number;
}

/** A body without a quote: an empty line or `initialBody`, and the signature, in the user's font. */
export async function getNewMailDefaultBody(
  deps: SdkDeps,
  choice: SignatureChoice,
  initialBody?: BodyText,
): Promise<string> {
  const [signature, defaultFontStyle] = await Promise.all([
    resolveSignature(deps, choice),
    deps.getUserSettingField('editorFont'),
  ]);
  const data = { signature, initialBody };
  return getMailDefaultBody({ htmlParser: deps.htmlParser, data, defaultFontStyle });
}

/** A signature that fails to load twice or arrives too late counts as none. */
export async function resolveSignature(
  deps: Pick<SdkDeps, 'getSignatureListRM'>,
  { signatureType, resolveSignatureTimeoutMS }: SignatureChoice,
): Promise<BodyText | undefined> {
  const { promise: timeout, resolve } = Promise.withResolvers<undefined>();
  const timer = resolveSignatureTimeoutMS
    ? setTimeout(() => resolve(undefined), resolveSignatureTimeoutMS)
    : undefined;
  async function load() {
    const loaded = await getDefaultSignatureContent(deps, signatureType);
    return loaded.isErr() ? getDefaultSignatureContent(deps, signatureType) : loaded;
  }
  const signature = await Promise.race([load(), timeout]);
  clearTimeout(timer);
  return signature?.isOk() ? signature.value : undefined;
}
