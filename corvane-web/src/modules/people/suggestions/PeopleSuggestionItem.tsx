import { textEllipsisCss } from 'corvane-component';
import type { SharedContact } from 'corvane-request-routes';
import { type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { MailAvatar, MailAvatarV2 } from '#web/components/index.ts';
import { highlightText } from '#web/components/text/highlightText.tsx';
import { useFeatureSet, useIsExternalAddress } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useSharedContactApi } from '../data/listHooks.ts';
import { useLookup } from '../data/useLookup.ts';
import { getDepartmentPath, getSharedContactDisplayInfo } from '../departments/departmentNames.ts';
import { useDepartmentChain } from '../departments/useDepartmentApi.ts';
import { TextEllipsisInMiddle } from './TextEllipsisInMiddle.tsx';

const Item = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  min-width: 0;
  min-height: 22px;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-weight: 400;
  line-height: 18px;

  .highlight {
    padding: 0;
    background: none;
    color: ${({ theme }) => theme.colorTextLink};
  }
`;

const Lines = styled.div<{ $isCompact?: boolean }>`
  display: flex;
  flex: 1;
  flex-direction: ${({ $isCompact }) => ($isCompact ? 'row' : 'column')};
  column-gap: 8px;
  min-width: 0;
`;

const NameLine = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  min-width: 0;

  > span:first-child {
    ${textEllipsisCss}
  }
`;

const Detail = styled.div`
  ${textEllipsisCss}
  flex: 1 1 0;
  min-height: 18px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

const OutsideTag = styled.span`
  flex: none;
  box-sizing: border-box;
  height: 18px;
  padding: 0 6px;
  border: 1px solid ${({ theme }) => theme.colorWarning};
  border-radius: 9px;
  color: ${({ theme }) => theme.colorTextWarn};
  font-size: 11px;
  line-height: 16px;
`;

function TagIfOutside({ address }: { address: string }) {
  const { t } = useTranslation();
  const isExternal = useIsExternalAddress();
  return isExternal(address) && <OutsideTag>{t('misctext.recipient.outside')}</OutsideTag>;
}

interface PeopleSuggestionProps {
  name?: string;
  address: string;
  avatarAddr?: string;
  highlightKeywords?: readonly string[];
  /** One line, without an avatar. */
  compact?: boolean;
  /** At the row's end while it is hovered. */
  extraActionHoverShow?: ReactNode;
  /** At the row's end while it is not. */
  extraActionHoverDisappear?: ReactNode;
}

export function PeopleSuggestionBaseItem({
  name,
  address,
  avatarAddr,
  highlightKeywords = [],
  compact,
  description,
  tag,
  title,
  extraActionHoverShow,
  extraActionHoverDisappear,
}: PeopleSuggestionProps & { description?: string; tag?: ReactNode; title?: string }) {
  const [isHovered, setIsHovered] = useState(false);
  const avatar = { size: 'm', displayEmail: address, displayName: name } as const;
  return (
    <Item
      title={title}
      onPointerEnter={() => setIsHovered(true)}
      onPointerLeave={() => setIsHovered(false)}
    >
      {!compact &&
        (avatarAddr ? (
          <MailAvatar {...avatar} avatarAddr={avatarAddr} />
        ) : (
          <MailAvatarV2 {...avatar} />
        ))}
      <Lines $isCompact={compact}>
        <NameLine>
          <span>{highlightText(name || address, highlightKeywords)}</span>
          {tag}
          {description && !compact && (
            <Detail>
              <TextEllipsisInMiddle text={description} />
            </Detail>
          )}
        </NameLine>
        <Detail>{highlightText(address, highlightKeywords)}</Detail>
      </Lines>
      {isHovered ? extraActionHoverShow : extraActionHoverDisappear}
    </Item>
  );
}

/** A person in a suggestion list, with their department, or a tag if they are an outsider. */
export function PeopleSuggestionItem({
  departmentId,
  ...props
}: PeopleSuggestionProps & { departmentId?: string }) {
  const { departmentChain } = useDepartmentChain(departmentId);
  return (
    <PeopleSuggestionBaseItem
      {...props}
      description={getDepartmentPath(departmentChain)}
      tag={<TagIfOutside address={props.address} />}
    />
  );
}

export function SharedContactSuggestionItem({
  contact,
  highlightKeywords,
}: Pick<PeopleSuggestionProps, 'highlightKeywords'> & { contact: SharedContact }) {
  const { sharedContactsConfig } = useFeatureSet();
  const { getSharedContactFoldersChain } = useSharedContactApi();
  const describe = (folderPathInfo: string) =>
    getSharedContactDisplayInfo({ ...contact, sharedContactsConfig, folderPathInfo });
  const showsFolder = describe('') === '';
  const chain = useLookup(getSharedContactFoldersChain, showsFolder ? contact.folderId : undefined);
  return (
    <PeopleSuggestionBaseItem
      name={contact.name}
      address={contact.email}
      tag={<TagIfOutside address={contact.email} />}
      highlightKeywords={highlightKeywords}
      description={describe(getDepartmentPath(chain.data ?? []))}
    />
  );
}
