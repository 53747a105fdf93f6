/*
 * Joins the host dependencies that the caller supplies with those that the page provides, and
 * creates the SDK from them. One mail parser, made for the account's API origin, serves the SDK,
 * the attachment transformer and the lookup of mail IDs in a body.
 */
import {
  type CoreSdkHostDeps,
  createCoreSdkInstance,
  type ExternalAttachmentExtensionEntry,
  getExternalAttachmentEmbedToMailBodyTransformerFromExtensions,
  getExternalAttachmentWithHtmlTransformer,
  resolveWebMailServerReferenceMailIdsInBody,
} from 'corvane-core-sdk';
import { createMailParser, createUploadFileToTemporaryStorageFn } from 'corvane-core-sdk/dom';
import { getI18n } from 'react-i18next';

/** Creates an account's SDK with the page's own parser, uploader and body transformers. */
export function createCoreSDKs({
  allExtensions = [],
  ...account
}: Pick<
  CoreSdkHostDeps,
  | 'apiOrigin'
  | 'accessTokenManager'
  | 'requestClient'
  | 'getDraftStorage'
  | 'getEventBackupStorage'
  | 'getFormBackupStorage'
> & { allExtensions?: readonly ExternalAttachmentExtensionEntry[] }) {
  // The language is passed as a function, so it is read when needed and not fixed when the SDK is
  // created.
  const transformerOfApps = getExternalAttachmentEmbedToMailBodyTransformerFromExtensions(
    allExtensions,
    () => getI18n().language,
  );
  const htmlParser = createMailParser(account.apiOrigin);
  // The page's own entries follow `account`, so they would win over entries of the same name.
  const deps: CoreSdkHostDeps = {
    ...account,
    ...getExternalAttachmentWithHtmlTransformer({ transformerOfApps, htmlParser }),
    createUploadFileToTemporaryStorageFn,
    htmlParser,
    resolveWebMailServerReferenceMailIdsInBody: (html) =>
      resolveWebMailServerReferenceMailIdsInBody(
        { htmlParser, apiHostPrefix: account.apiOrigin },
        html,
      ),
  };
  return { sdkInstance: createCoreSdkInstance(deps), deps };
}
