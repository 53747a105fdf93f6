import {
  CheckCircleLOutlinedIcon,
  focusRingCss,
  resetNativeButtonCss,
  useObservable,
  useReactiveValue,
} from 'corvane-component';
import { useEffect, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { BesideEditorProps } from '#web/service/contributions/index.ts';
import { useComposeEditorProofreadingSettings } from '../settings/useComposeEditorProofreadingSettings.ts';
import { ComposeEditorProofreadingPanel } from './ComposeEditorProofreadingPanel.tsx';
import { ComposeEditorProofreadingSidePanel } from './ComposeEditorProofreadingSidePanel.tsx';
import { ProofreadingSwitches } from './ProofreadingSwitches.tsx';
import { RoosterProofreadingPresentation } from './RoosterProofreadingPresentation.tsx';
import { type ProofreadingSession, useProofreadingSession } from './useProofreadingSession.ts';

/** Takes no width, so that the editor keeps its own while the panel is closed. */
const ButtonPlace = styled.div`
  position: relative;
  z-index: 2;
  width: 0;
`;

const OpenButton = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  position: absolute;
  right: 20px;
  bottom: 12px;
  display: flex;
  align-items: center;
  justify-content: center;
  gap: 4px;
  min-width: 32px;
  height: 32px;
  padding: 0 8px;
  border: 1px solid ${({ theme }) => theme.colorLineLight};
  border-radius: 16px;
  color: ${({ theme }) => theme.colorTextSecondary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
  font-variant-numeric: tabular-nums;

  &[data-has-issues='true'] {
    color: ${({ theme }) => theme.editorProofreadingGrammarUnderlineColor};
    font-weight: 600;
  }
`;

/** Proofreading in a compose window: underlines in the editor, and the panel to its right. */
export function ComposeProofreading({ editor }: BesideEditorProps) {
  const settings = useComposeEditorProofreadingSettings({ enabled: true });
  const session = useProofreadingSession(editor, settings);
  if (!session) return null;
  return <LiveProofreading session={session} settings={settings} />;
}

function LiveProofreading({
  session: { host, isServiceAvailable },
  settings,
}: {
  session: ProofreadingSession;
  settings: ReturnType<typeof useComposeEditorProofreadingSettings>;
}) {
  const { t } = useTranslation();
  const { runtime } = host;
  const { issues } = useReactiveValue(runtime).value;
  const isAvailable = useObservable(isServiceAvailable);
  const [isOpen, setIsOpen] = useState(false);
  const [focusRequests, setFocusRequests] = useState(0);
  const [activeIssueId, setActiveIssueId] = useState<string>();
  const root = host.presentationPort.getEditorRoot();
  useEffect(() => {
    // In the editor, Tab indents the text, so the panel needs a key of its own.
    const openByKey = (event: KeyboardEvent) => {
      if (event.key !== 'F7' || event.isComposing) return;
      event.preventDefault();
      setIsOpen(true);
      setFocusRequests((count) => count + 1);
    };
    root?.addEventListener('keydown', openByKey);
    return () => root?.removeEventListener('keydown', openByKey);
  }, [root]);
  const actions = {
    onSelectIssue: setActiveIssueId,
    onAcceptIssue: (issueId: string) => runtime.acceptIssue(issueId),
    onIgnoreIssue: (issueId: string) => runtime.ignoreIssue(issueId),
  };
  const openLabel = t('editor.rooster.proofreading.open', { count: issues.length });
  return (
    <>
      <RoosterProofreadingPresentation
        {...actions}
        host={host}
        issues={issues}
        activeIssueId={activeIssueId}
        onClearIssueSelection={() => setActiveIssueId(undefined)}
      />
      <ButtonPlace>
        {!isOpen && (
          <OpenButton
            data-has-issues={issues.length > 0}
            aria-label={openLabel}
            aria-keyshortcuts="F7"
            title={`${openLabel} (F7)`}
            onClick={() => setIsOpen(true)}
          >
            {issues.length > 0 ? issues.length : <CheckCircleLOutlinedIcon size={16} />}
          </OpenButton>
        )}
      </ButtonPlace>
      <ComposeEditorProofreadingSidePanel open={isOpen}>
        <ComposeEditorProofreadingPanel
          {...actions}
          issues={issues}
          activeIssueId={activeIssueId}
          onAcceptAllIssues={() => runtime.acceptAllIssues()}
          onClose={() => setIsOpen(false)}
          focusRequests={focusRequests}
          isServiceAvailable={isAvailable}
          settings={<ProofreadingSwitches settings={settings} />}
        />
      </ComposeEditorProofreadingSidePanel>
    </>
  );
}
