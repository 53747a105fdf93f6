import {
  IconButton,
  LineArrowRightIcon,
  MailLOutlinedIcon,
  SearchOutlinedIcon,
} from 'corvane-component';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { type MouseEvent, use } from 'react';
import { styled } from 'styled-components';
import { DateTimeDisplay, MailAvatarV2 } from '#web/components/index.ts';
import { useAccessPolicyPermissions, useApp, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { FileIcon } from '../../mailViews.ts';
import { useKeywordSearch } from '../useKeywordSearch.ts';
import {
  useSearchMailAttachmentList,
  useSearchMailContactList,
  useSearchMailList,
} from './suggestionHooks.ts';
import {
  inOrder,
  LesserText,
  MainText,
  Marked,
  Suggestion,
  SuggestionContext,
  SuggestionGroup,
  type SuggestionTabProps,
  TabView,
} from './suggestionParts.tsx';

const maxCorrespondents = 3;

const AccountMailPrintProtection = styled(MainText)`
  @media print {
    &[data-printable='false'] {
      display: none;
    }
  }
`;

function ContactsSuggestionItemToolbar({
  email,
  displayName,
  onClickCallback,
}: {
  /** Several are joined by commas. */
  email: string;
  displayName: string;
  onClickCallback?: () => void;
}) {
  const { t } = useTranslation();
  const { openSearch } = useApp().mail;
  const searches = {
    from: { fromEmailAddrList: email.split(',') },
    to: { toEmailAddrList: email.split(','), folderId: SystemFolderIds.sentitems },
  };
  return (['from', 'to'] as const).map((direction) => (
    <IconButton
      key={direction}
      size={24}
      title={t(`search.tooltip.label.${direction}`, { displayName })}
      icon={<LineArrowRightIcon size={16} style={direction === 'to' ? { scale: '-1 1' } : {}} />}
      onClick={(event: MouseEvent) => {
        event.preventDefault();
        event.stopPropagation();
        openSearch({ mailListQueryParams: searches[direction] });
        onClickCallback?.();
      }}
    />
  ));
}

export function MailSuggestions({ keyword, query }: SuggestionTabProps) {
  const { t } = useTranslation();
  const { showMailDetail, openSearch } = useApp().mail;
  const { onDone } = use(SuggestionContext);
  const { searchMail } = useKeywordSearch();
  const isPrintable = useAccessPolicyPermissions().mailPrint === 'allowed';
  const { timeZone: timeZoneId, utcOffsetMinutes } = useTimeZone();
  const mails = useSearchMailList(query);
  const files = useSearchMailAttachmentList(query);
  const contacts = useSearchMailContactList(query);
  const openMail = (mailId: string) => showMailDetail({ type: 'mail', mailId });

  const correspondents = (
    <SuggestionGroup key="correspondents" titled label={t('search.group.correspondents')}>
      {contacts.suggestions.slice(0, maxCorrespondents).map((contact) => {
        const emails = [contact.email].flat();
        const email = emails.join(',');
        const displayEmails = [contact.displayEmail].flat();
        const displayName = contact.displayName || email;
        const mailListQueryParams = { chatEmailAddrList: email.split(',') };
        return (
          <Suggestion key={email} onChoose={() => openSearch({ mailListQueryParams })}>
            <MailAvatarV2 size={20} displayName={displayName} displayEmail={emails[0] ?? ''} />
            <MainText>
              <Marked text={displayName} keyword={query} />{' '}
              <LesserText>
                <Marked text={displayEmails.join(listSeparator())} keyword={query} />
              </LesserText>
            </MainText>
            <ContactsSuggestionItemToolbar
              email={email}
              displayName={displayName}
              onClickCallback={onDone}
            />
          </Suggestion>
        );
      })}
    </SuggestionGroup>
  );
  const foundMails = (
    <SuggestionGroup key="foundMails" titled label={t('search.tabs.Mail')}>
      {mails.suggestions.map(({ mailId, subject, from, timestamp }) => (
        <Suggestion key={mailId} onChoose={() => openMail(mailId)}>
          <MailLOutlinedIcon size={16} />
          <AccountMailPrintProtection data-printable={isPrintable}>
            <Marked text={subject} keyword={query} />
          </AccountMailPrintProtection>
          <LesserText>
            {from.displayName} ·{' '}
            <DateTimeDisplay
              timestamp={timestamp}
              timeZoneId={timeZoneId}
              utcOffsetMinutes={utcOffsetMinutes}
            />
          </LesserText>
        </Suggestion>
      ))}
    </SuggestionGroup>
  );
  const foundFiles = (
    <SuggestionGroup key="foundFiles" titled label={t('search.tabs.Attachment')}>
      {files.suggestions.map(({ attachmentId, objectId, fileName }) => (
        <Suggestion key={`${attachmentId}_${objectId}`} onChoose={() => openMail(objectId)}>
          <FileIcon fileName={fileName} size={16} />
          <MainText>
            <Marked text={fileName} keyword={query} />
          </MainText>
          <LesserText>
            {files.relateMailSuggestions.find(({ mailId }) => mailId === objectId)?.subject}
          </LesserText>
        </Suggestion>
      ))}
    </SuggestionGroup>
  );

  return (
    <TabView
      isEmpty={false}
      isLoading={!query || mails.loading || files.loading || contacts.loading}
    >
      <SuggestionGroup label={t('misctext.search')}>
        {(['Subject', 'MailBody'] as const).map((field) => (
          <Suggestion key={field} onChoose={() => searchMail(keyword, field)}>
            <SearchOutlinedIcon size={16} />
            <MainText>{t(`search.suggestion.${field}`, { keyword })}</MainText>
          </Suggestion>
        ))}
      </SuggestionGroup>
      {inOrder([
        { isLoading: contacts.loading, node: correspondents },
        { isLoading: mails.loading, node: foundMails },
        { isLoading: files.loading, node: foundFiles },
      ])}
    </TabView>
  );
}
