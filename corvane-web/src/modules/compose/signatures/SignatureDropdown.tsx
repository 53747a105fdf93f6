import {
  bodySpecialClassNames,
  type UserFontSetting,
  userFontSettingToStyle,
} from 'corvane-core-sdk';
import { escapeHtmlEntities } from 'corvane-utils';
import type { useLateOpening } from '#web/hooks/index.ts';
import { SignatureSelectToolbarButton } from './SignatureSelectToolbarButton.tsx';

/** An empty line in the user's font, and then the signature block. */
export function buildSignatureHtml(signatureHtml: string, font: UserFontSetting): string {
  const style = escapeHtmlEntities(`clear:both;${userFontSettingToStyle(font)};`);
  const emptyLine = `<div style="${style}"><span><br/></span></div>`;
  return `${emptyLine}\n<div class="${bodySpecialClassNames.signature}">${signatureHtml}</div>`;
}

export function SignatureDropdown({
  startInserting,
  onInsertHtml,
  defaultFontStyle = {},
}: {
  /** The button itself goes away with the menu that it is folded into. */
  startInserting: ReturnType<typeof useLateOpening>;
  onInsertHtml: (html: string) => void;
  defaultFontStyle?: UserFontSetting;
}) {
  return (
    <SignatureSelectToolbarButton
      startInserting={startInserting}
      onSelectSignature={(html) => onInsertHtml(buildSignatureHtml(html, defaultFontStyle))}
    />
  );
}
