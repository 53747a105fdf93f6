import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { SignatureDefaultType } from 'corvane-interface';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { whenLoaded } from '../../base/whenLoaded.ts';
import type { BodyText } from '../../mail/compose/body/defaultBody.ts';
import type { SignatureSourceType } from './signatureEntries.ts';

type Deps = Pick<SdkDeps, 'getSignatureListRM'>;

interface SignatureChoice {
  sourceType: SignatureSourceType;
  id: string;
  /** The text is about to be changed. */
  isCurrent?: true;
}

export async function getSignatureContent(
  deps: Deps,
  { sourceType, ...signature }: SignatureChoice,
): Promise<EitherResult<BodyText>> {
  const signatures = await whenLoaded(deps.getSignatureListRM());
  if (sourceType === 'webmail') return signatures.getWebMailSignatureContent(signature);
  const html =
    sourceType === 'pallmail'
      ? signatures.getPallMailSignatureHTMLContent(signature)
      : signatures.getBusinessSignatureHTMLContent(signature);
  return html.applyOnOk((content) => ({ content, html: true }));
}

/** Resolves to nothing when the slot has no default signature. */
export async function getDefaultSignatureContent(
  deps: Deps,
  slot: SignatureDefaultType,
): Promise<EitherResult<BodyText | undefined>> {
  const { value } = await whenLoaded(deps.getSignatureListRM());
  const chosen =
    slot === SignatureDefaultType.New ? value.newMailSignature : value.replyMailSignature;
  if (!chosen) return ok();
  const content = await getSignatureContent(deps, { sourceType: chosen.type, id: chosen.id });
  if (content.isOk()) return content;
  return err({
    code: GlobalErrCode.MAIL_SEND_MAIL_SIGATURE_ERR,
    reason: `getDefaultSignatureContent fetch signature type:${chosen.type}, id:${chosen.id} failed.`,
    cause: content.value,
    message: content.value.message,
  });
}
