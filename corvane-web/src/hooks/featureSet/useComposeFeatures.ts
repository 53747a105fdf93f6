import type { EitherResult } from 'corvane-err-utils';
import { useMemo } from 'react';
import type { EditorClipboardBridge } from '#common/bridge/editorClipboard.ts';
import { type Switches, useGlobalEnv, useSwitches } from '../globalConfig/GlobalConfigProvider.tsx';
import { parseFontFamilyFromJson } from './configParsers.ts';
import type { UserToggle } from './UserToggle.ts';

/** An online document that the user has picked. It carries what the selector was asked for. */
export interface PallDocSelection {
  name: string;
  iconUrl: string;
  accessLink?: EitherResult<string>;
  downloadInfo?: EitherResult<{ fileName: string; downloadUrl: string }>;
}

const composeSwitches = [
  /** Underlines grammar and clarity issues while the user writes. */
  'enableEditorProofreading',
] as const;

export interface ComposeFeatures extends Switches<typeof composeSwitches> {
  /** Fonts that the organisation adds to the editor's list. */
  extraFontFamilies?: readonly string[];
  editorV2?: UserToggle;
  editorSelectionResolved?: boolean;
  allowComposeEditorBeforeConfigResolved?: boolean;
  enableSendConfidentialMailWithPassword?: boolean;
  enableMailTemplate?: boolean;
  enablePublicTemplateEntrance?: boolean;
  /** Lets the editor copy images to the system clipboard. */
  editorClipboard?: EditorClipboardBridge;
  replaceEditorImageSrcAfterPaste?: (
    src: string,
  ) => (() => Promise<EitherResult<string>>) | undefined;
  /** Only a host that is itself part of the document service has one. */
  pallDocSelector?: (request: {
    includeAccessLink: boolean;
    includeDownloadInfo: boolean;
  }) => Promise<{ isCancel: true } | { isCancel: false; result: PallDocSelection[] }>;
}

export function useComposeFeatures(): ComposeFeatures {
  const fonts = useGlobalEnv('stringConfig')?.extraFonts;
  const extraFontFamilies = useMemo(
    () => (fonts ? parseFontFamilyFromJson(fonts) : undefined),
    [fonts],
  );
  return { ...useSwitches(composeSwitches), extraFontFamilies };
}
