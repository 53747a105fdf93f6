/*
 * Combines the optional hooks of several extensions into single answers for the mail views. The
 * hooks for the body and for sending run one after another, because the order of the list decides
 * the outcome. Compose options are queried in parallel but keep that order. The `extensionId`
 * links values, options and attachments to the extension they belong to.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import type {
  ExtensionComposeOptionValues,
  ExternalAttachmentApi,
  FeatureSet,
} from '#web/hooks/index.ts';
import type {
  BeforeSendResult,
  ExtensionEntry,
  ExtensionHost,
  MailBodyToTransform,
} from './extensionTypes.ts';

export type ExtensionComposeOptions = NonNullable<FeatureSet['extensionComposeOptions']>;

/** The first extension that returns a body wins. */
export async function transformMailBodyFromExtensions(
  extensions: readonly ExtensionEntry[],
  host: ExtensionHost,
  mail: MailBodyToTransform,
): Promise<EitherResult<string | undefined>> {
  // An extension that throws ends the loop, so the ones after it aren't asked, and the caller gets
  // an error result instead of a rejection.
  try {
    for (const { extension } of extensions) {
      const body = await extension.watermark?.transformMailBody?.(mail, host);
      if (body !== undefined) return ok(body);
    }
    return ok(undefined);
  } catch (cause) {
    const reason = cause instanceof Error ? cause.message : String(cause);
    return err({ code: 'EXTENSION_TRANSFORM_BODY_FAILED', reason, cause });
  }
}

/** Merges the extensions' headers. One that refuses or fails stops the mail. */
export async function runBeforeSendMail(
  extensions: readonly ExtensionEntry[],
  values: ExtensionComposeOptionValues,
): Promise<BeforeSendResult> {
  const extendHeaders = {};
  for (const { extensionId, extension } of extensions) {
    const composeOptions = values[extensionId] ?? {};
    // Nothing is caught here, so a rejected hook rejects the whole call. An extension without the
    // hook gives undefined, which doesn't block the mail.
    const result = await extension.compose?.onBeforeSendMail?.({ composeOptions });
    if (result && !result.canSend) return { canSend: false };
    // Later extensions win: `{ a: '1' }` followed by `{ a: '2' }` leaves '2'. Assigning undefined
    // changes nothing.
    Object.assign(extendHeaders, result?.extendHeaders);
  }
  return { canSend: true, extendHeaders };
}

export async function queryComposeOptions(
  extensions: readonly ExtensionEntry[],
  host: ExtensionHost,
): Promise<ExtensionComposeOptions> {
  const queries = extensions.map(async ({ extensionId, extension }) => {
    // Caught for each extension, so a failed query costs only its own options; uncaught, it would
    // reject the `Promise.all` below.
    try {
      return { extensionId, options: (await extension.compose?.getComposeOptions?.(host)) ?? [] };
    } catch (error) {
      console.error('compose options query failed', extensionId, error);
      return { extensionId, options: [] };
    }
  });
  return (await Promise.all(queries)).filter(({ options }) => options.length > 0);
}

/**
 * Compares type, key and label in their order. The same options in another order therefore count
 * as different, while a change in other properties goes unnoticed.
 */
export function isSameComposeOptions(a: ExtensionComposeOptions, b: ExtensionComposeOptions) {
  const serialize = (list: ExtensionComposeOptions) =>
    JSON.stringify(
      list.map(({ extensionId, options }) => [
        extensionId,
        options.map(({ type, key, label }) => [type, key, label]),
      ]),
    );
  return serialize(a) === serialize(b);
}

/**
 * Adapts each extension's attachment hooks to the shape that the attachment views use and binds
 * `host` where a hook takes it. Extensions without such hooks drop out, as `flatMap` flattens the
 * empty array away.
 */
export function getExternalAttachmentApi(
  extensions: readonly ExtensionEntry[],
  host: ExtensionHost,
): ExternalAttachmentApi[] {
  return extensions.flatMap(({ extensionId, extension }): ExternalAttachmentApi | [] => {
    const external = extension.attachments?.externalAttachment;
    if (!external) return [];
    const { renderAddAttachmentsEntry, render, onAccess: access } = external;
    const { getTag } = render;
    return {
      appId: extensionId,
      getAddEntranceInfo: renderAddAttachmentsEntry && (() => renderAddAttachmentsEntry(host)),
      select: external.onSelect,
      render: {
        getListLabel: () => render.getListLabel(host),
        getTag: getTag && ((file) => getTag(file, host)),
        // Asks anew for each file. A refused action is absent from the result, because spreading
        // false adds no property.
        onAccess: (file) => ({
          ...(access.canDownload(file) && { onDownload: () => access.onDownload(file, host) }),
          ...(access.canPreview(file) && { onPreview: () => access.onPreview(file, host) }),
        }),
      },
    };
  });
}
