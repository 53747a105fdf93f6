/*
 * Shows the first few attachment records for one address, with buttons that open a mail or
 * attachment search for it. The records come from a reactive model created for the current account
 * and address list, and clicking a file opens the mail it belongs to.
 */
import {
  AttachmentIcon,
  CorVaneButton,
  CorVaneOverflowTooltipText,
  focusRingCss,
  resetNativeButtonCss,
} from 'corvane-component';
import { useCallback, useMemo } from 'react';
import { styled } from 'styled-components';
import { RetryNotice } from '#web/components/index.ts';
import { useApp, useCoreSDK, useModel } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ButtonRow, Hint, Loading } from '../tab/paneParts.tsx';
import { Section } from './profileParts.tsx';

const shownCount = 5;

/**
 * The zero minimum lets the second column become narrower than the file name, so a long name can
 * be cut off instead of widening the grid.
 */
const File = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  grid-template-columns: auto minmax(0, 1fr);
  align-items: center;
  gap: 8px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  text-align: start;

  svg {
    color: ${({ theme }) => theme.colorTextTertiary};
  }

  &:hover > :last-child {
    text-decoration: underline;
  }
`;

/** Keep the identity of `emailList` stable. */
export function useAttachmentRecords(emailList: readonly string[]) {
  const { peopleSDK } = useCoreSDK();
  // The callback changes only with the account or the list. An array built anew at each render
  // would give `useModel` a new function every time.
  const { model, value } = useModel(
    useCallback(() => peopleSDK.getAttachmentRecordsRM({ emailList }), [peopleSDK, emailList]),
  );
  // Before the model has a value this counts as loading, so the empty default list is not taken
  // for an address without files.
  const { attachList = [], isLoading = true, error } = value ?? {};
  return { attachList, isLoading, error, reload: () => void model?.reload() };
}

/** The latest files exchanged with an email address, each in its mail, and searches for the rest. */
export function AttachmentRecords({ email }: { email: string }) {
  const { t } = useTranslation();
  const { openSearch, showMailDetail } = useApp().mail;
  // Memoised to meet the hook's demand for a stable list; the search query uses the same array.
  const chatEmailAddrList = useMemo(() => [email], [email]);
  const { attachList, isLoading, error, reload } = useAttachmentRecords(chatEmailAddrList);
  // Takes the search type and returns the click handler, so `search('mail')` opens nothing until
  // the button is clicked.
  const search = (searchType: 'mail' | 'attachment') => () =>
    openSearch({ searchType, mailListQueryParams: { chatEmailAddrList } });

  function renderFiles() {
    // Loading and errors are tested before the empty list, because in both cases the list may be
    // empty without meaning that there are no files.
    if (isLoading) return <Loading />;
    if (error) return <RetryNotice onRetry={reload} />;
    if (attachList.length === 0) return <Hint>{t('people.attachments.none')}</Hint>;
    // Of eight records the first five are shown. The key joins both ids, as one mail can have
    // several attachments.
    return attachList.slice(0, shownCount).map(({ objectId, attachmentId, fileName }) => (
      <File
        key={`${objectId} ${attachmentId}`}
        onClick={() => showMailDetail({ type: 'mail', mailId: objectId })}
      >
        <AttachmentIcon size={16} />
        <CorVaneOverflowTooltipText>{fileName}</CorVaneOverflowTooltipText>
      </File>
    ));
  }

  return (
    <>
      <ButtonRow>
        <CorVaneButton onClick={search('mail')}>{t('people.card.searchMail')}</CorVaneButton>
        <CorVaneButton onClick={search('attachment')}>
          {t('people.attachments.search')}
        </CorVaneButton>
      </ButtonRow>
      <Section>
        <h3>{t('people.attachments')}</h3>
        {renderFiles()}
      </Section>
    </>
  );
}
