/*
 * Renders the toolbar menu from which the user picks a signature. The list hook supplies personal
 * and business entries, the loading state and an error, and these become the sections of the menu.
 * Picking an entry loads its content and hands it over as HTML, through the function that
 * startInserting gave at the moment of the click. All picks share one VersionMutex, so a slow load
 * can't overtake a later pick.
 */
import { CorVaneMenuItemGroup } from 'corvane-component';
import type { SignatureEntry } from 'corvane-core-sdk';
import { convertPlainTextToHtml, VersionMutex } from 'corvane-utils';
import { useState } from 'react';
import { styled } from 'styled-components';
import { ErrorMessage } from '#web/components/index.ts';
import { useApp, useCoreSDK, type useLateOpening, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { composeMenuSections } from '#web/utils/index.ts';
import { ToolbarMenuButton, ToolbarMenuItem } from '../body/toolbarMenus.tsx';
import { PallMailSignatureSubject, SignatureTag } from './PallMailSignatureSubject.tsx';
import { useSignatureList } from './useSignatureList.ts';

/**
 * A long message wraps within 200px, and what exceeds the height is cut off.
 */
const ErrorBox = styled.div`
  box-sizing: border-box;
  max-width: 200px;
  max-height: 200px;
  padding: 10px;
  overflow: hidden;
  white-space: normal;
`;

export function SignatureSelectToolbarButton({
  startInserting,
  onSelectSignature,
}: {
  startInserting: ReturnType<typeof useLateOpening>;
  onSelectSignature: (html: string) => void;
}) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { openSetting } = useApp().settings;
  const showError = useShowError();
  const list = useSignatureList();
  const { personalSignatureList, businessSignatureList, error } = list;
  // Kept in state so that all renders share one instance. A new one for each render couldn't
  // expire a choice made before it.
  const [choices] = useState(() => new VersionMutex());

  async function select(signature: SignatureEntry) {
    // Taken before the load: after picks A and B, A is expired and returns without inserting, even
    // if its content arrives last.
    const choice = choices.update();
    // It goes where the caret is, which may be in the middle of a sentence by then.
    const insertWhenAwaited = startInserting();
    const loaded = await settingsSDK.getSignatureContent(signature);
    // Comes before the error check, so that a failed load of a replaced choice stays silent.
    if (choice.isExpired()) return;
    if (loaded.isErr()) return showError(loaded.value, 'compose.signature.load.failed');
    const { content, html } = loaded.value;
    insertWhenAwaited({
      name: [t('compose.signature'), signature.subject].filter(Boolean).join(' · '),
      actionTitle: t('editor.rooster.insert'),
      // A mail has one: the latest choice counts.
      id: 'signature',
      // Plain text is converted here, so the receiver gets HTML in both cases.
      open: () => onSelectSignature(html ? content : convertPlainTextToHtml(content)),
    });
  }

  function renderSignature(signature: SignatureEntry) {
    const { id, sourceType, subject } = signature;
    // Ids are compared together with the source, as in the key below, so equal ids from two
    // sources aren't mixed up. An unset slot matches no entry.
    const is = (slot: typeof list.newMailSignature) => slot?.id === id && slot.type === sourceType;
    return (
      <ToolbarMenuItem key={`${sourceType}-${id}`} onClick={() => void select(signature)}>
        {sourceType === 'pallmail' ? <PallMailSignatureSubject /> : subject}
        {is(list.newMailSignature) && <SignatureTag>{t('compose.signature.new')}</SignatureTag>}
        {is(list.replyMailSignature) && <SignatureTag>{t('compose.signature.reply')}</SignatureTag>}
      </ToolbarMenuItem>
    );
  }

  // An error is shown with its retry item even beside loaded entries. Without an error, a single
  // entry is enough to leave this section empty.
  function renderStatus() {
    if (error) {
      return [
        <ErrorBox key="error" role="alert">
          <ErrorMessage
            t={t}
            code={error.code}
            traceId={error.traceId}
            message={error.message || t('misctext.loadFailed')}
          />
        </ErrorBox>,
        <ToolbarMenuItem key="retry" title={t('misctext.retry')} onClick={list.reload} />,
      ];
    }
    if (personalSignatureList.length + businessSignatureList.length > 0) return [];
    const title = t(list.isLoading ? 'misctext.loading' : 'compose.signature.none');
    return [<ToolbarMenuItem key="status" disabled title={title} />];
  }

  const businessGroup = (
    <CorVaneMenuItemGroup key="business" title={t('compose.signature.business')}>
      {businessSignatureList.map(renderSignature)}
    </CorVaneMenuItemGroup>
  );
  const manageItem = (
    <ToolbarMenuItem
      key="manage"
      title={t('compose.signature.manage')}
      onClick={() => openSetting?.({ menuId: 'signature' })}
    />
  );
  return (
    <ToolbarMenuButton label={t('compose.signature')}>
      {composeMenuSections(
        personalSignatureList.map(renderSignature),
        businessSignatureList.length > 0 ? [businessGroup] : [],
        renderStatus(),
        openSetting ? [manageItem] : [],
      )}
    </ToolbarMenuButton>
  );
}
