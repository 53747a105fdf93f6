import { useEffect, useMemo, useState } from 'react';
import type { FeatureSet } from '#web/hooks/index.ts';
import {
  type ExtensionComposeOptions,
  getExternalAttachmentApi,
  isSameComposeOptions,
  queryComposeOptions,
  runBeforeSendMail,
  transformMailBodyFromExtensions,
} from './combineExtensions.ts';
import type { ExtensionEntry, ExtensionHost, GatewayRequest } from './extensionTypes.ts';
import { useExtensionCorvane } from './useExtensionCorvane.ts';

export function useFeatureSetFromExtensions({
  allExtensions,
  ...hostOptions
}: {
  allExtensions: readonly ExtensionEntry[];
  isMobile: boolean;
  gatewayRequest: GatewayRequest;
}): Partial<FeatureSet> & { corvane: ExtensionHost | undefined } {
  const corvane = useExtensionCorvane(hostOptions);
  const extensionComposeOptions = useComposeOptions(allExtensions, corvane);

  // Kept apart from the options, whose arrival must not transform an open mail again.
  const operations = useMemo(
    (): Partial<FeatureSet> => ({
      externalAttachmentApi: corvane && getExternalAttachmentApi(allExtensions, corvane),
      transformMailBody:
        corvane && ((mail) => transformMailBodyFromExtensions(allExtensions, corvane, mail)),
      getOnBeforeSendMailFn: () => (mail) => runBeforeSendMail(allExtensions, mail.composeOptions),
      renderAddAttachmentEntry: (entries) =>
        allExtensions.reduce(
          (current, { extension: { attachments } }) =>
            (corvane && attachments?.renderAddAttachmentEntry?.(current, corvane)) ?? current,
          entries,
        ),
    }),
    [allExtensions, corvane],
  );
  return useMemo(
    () => ({ ...operations, corvane, extensionComposeOptions }),
    [operations, corvane, extensionComposeOptions],
  );
}

function useComposeOptions(extensions: readonly ExtensionEntry[], host?: ExtensionHost) {
  const [options, setOptions] = useState<ExtensionComposeOptions>([]);
  useEffect(() => {
    let isCurrent = true;
    const show = (next: ExtensionComposeOptions) => {
      if (isCurrent) setOptions((last) => (isSameComposeOptions(last, next) ? last : next));
    };
    if (host) void queryComposeOptions(extensions, host).then(show);
    else show([]);
    return () => {
      isCurrent = false;
    };
  }, [extensions, host]);
  return options;
}
