import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { memo, useMemo } from 'react';
import { styled } from 'styled-components';
import { useAccountManagement, useCoreSDK, useFeatureSet, useIsOffline } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useFoundAttachmentActions } from '../../attachments/useFoundAttachmentActions.ts';
import { type SearchTabType, searchTabTypes } from '../searchTabType.ts';
import { AttachmentSuggestions } from './AttachmentSuggestions.tsx';
import { DriveSuggestions } from './DriveSuggestions.tsx';
import { EventSuggestions } from './EventSuggestions.tsx';
import { MailSuggestions } from './MailSuggestions.tsx';
import { PeopleSuggestions } from './PeopleSuggestions.tsx';
import { RecentSearches } from './RecentSearches.tsx';
import { useSettledKeyword } from './suggestionHooks.ts';
import { Hint, SuggestionContext } from './suggestionParts.tsx';

const tabViews = {
  Mail: MailSuggestions,
  Attachment: AttachmentSuggestions,
  People: PeopleSuggestions,
  Calendar: EventSuggestions,
  Drive: DriveSuggestions,
};

const Panel = styled.div`
  position: absolute;
  z-index: 1000;
  inset: calc(100% + 4px) 0 auto;
  display: flex;
  flex-direction: column;
  min-width: 400px;
  max-height: min(600px, 100vh - 72px);
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
  color: ${({ theme }) => theme.colorTextPrimary};
  app-region: no-drag;
`;

const Tabs = styled.div`
  display: flex;
  gap: 20px;
  padding: 0 16px;
  border-bottom: 1px solid ${({ theme }) => theme.colorBorderFourth};
`;

const Tab = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  height: 38px;
  color: ${({ theme }) => theme.colorTextSecondary};
  cursor: pointer;

  &[aria-pressed='true'] {
    box-shadow: inset 0 -2px ${({ theme }) => theme.colorPrimary};
    color: ${({ theme }) => theme.colorTextPrimary};
  }
`;

const Entries = styled.div`
  padding: 6px;
  overflow: hidden auto;
`;

/** Stays mounted while it is closed, because the preview that it opens outlives it. */
export const SuggestionDropdown = memo(function SuggestionDropdown({
  isOpen,
  keyword,
  tabKey,
  chosenId,
  onTabChange,
  onDone,
}: {
  isOpen: boolean;
  keyword: string;
  tabKey: SearchTabType;
  chosenId: string | undefined;
  onTabChange: (key: SearchTabType) => void;
  onDone: () => void;
}) {
  const { t } = useTranslation();
  const isOffline = useIsOffline();
  const { disableDrive } = useFeatureSet();
  // The drive tab shows the files of the primary account only.
  const hasDrive = useCoreSDK().accountId === useAccountManagement().primaryAccountId;
  const tabKeys = searchTabTypes.filter((key) => key !== 'Drive' || (hasDrive && !disableDrive));
  const query = useSettledKeyword(keyword);
  const { preview, previewNode } = useFoundAttachmentActions();
  const context = useMemo(() => ({ chosenId, onDone }), [chosenId, onDone]);
  const View = tabViews[tabKey];

  const suggestions = (
    <>
      <Tabs role="group" aria-label={t('search.tabs')}>
        {tabKeys.map((key) => (
          <Tab key={key} aria-pressed={key === tabKey} onClick={() => onTabChange(key)}>
            {t(`search.tabs.${key}`)}
          </Tab>
        ))}
      </Tabs>
      <Entries>
        {(!isOffline || tabKey === 'Mail') && (
          <View keyword={keyword} query={query} onPreview={preview} />
        )}
        {isOffline && <Hint role="status">{t('search.offline.suggestions')}</Hint>}
      </Entries>
    </>
  );
  return (
    <>
      {isOpen && (
        <SuggestionContext value={context}>
          <Panel onMouseDown={(event) => event.preventDefault()}>
            {keyword ? (
              suggestions
            ) : (
              <Entries>
                <RecentSearches />
              </Entries>
            )}
          </Panel>
        </SuggestionContext>
      )}
      {previewNode}
    </>
  );
});
