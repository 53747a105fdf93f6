import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { ErrorResult, ListLoading, MailAvatarV2, RetryNotice } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleInfoCardMenu } from '#web/modules/people/index.ts';
import { type Group, useGroupAdministratorList, useGroupMemberList } from './groupHooks.ts';

const Members = styled.ul`
  display: grid;
  grid-template-columns: repeat(auto-fill, minmax(280px, 1fr));
  gap: 4px 16px;
  margin: 0;
  padding: 16px;
  list-style: none;

  li {
    height: 56px;
    content-visibility: auto;
  }
`;

const Member = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  grid-template-columns: auto minmax(0, 1fr);
  align-items: center;
  gap: 12px;
  width: 100%;
  height: 56px;
  padding: 0 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  outline-offset: -2px;
  text-align: start;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  b,
  small {
    ${textEllipsisCss}
    display: block;
    font-weight: 500;
  }

  small {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 400;
  }
`;

/** Who is in the group. */
export function GroupPortal({ groupEmail }: Group) {
  const { t } = useTranslation();
  const { groupMemberList, isLoading, error, reload } = useGroupMemberList(groupEmail);
  const { groupAdministratorList } =
    useGroupAdministratorList(groupEmail).groupAdministratorListReactiveValue;
  if (isLoading && groupMemberList.length === 0) return <ListLoading rowHeight={56} />;
  const retry = () => void reload?.({ isSilence: false });
  if (error && groupMemberList.length === 0) {
    return <ErrorResult errorCode={error.code} reload={retry} />;
  }

  const administrators = new Set(groupAdministratorList.map(({ email }) => email));
  return (
    <>
      {error && <RetryNotice onRetry={retry} inset={16} />}
      <Members aria-label={t('people.card.members')}>
        {groupMemberList.map(({ email, displayName, displayEmail }) => (
          <li key={email}>
            <PeopleInfoCardMenu address={email} displayName={displayName} placement="bottomLeft">
              <Member type="button">
                <MailAvatarV2 displayName={displayName} displayEmail={displayEmail} />
                <span>
                  <b>{displayName}</b>
                  <small>
                    {administrators.has(email) ? t('group.administrator') : displayEmail}
                  </small>
                </span>
              </Member>
            </PeopleInfoCardMenu>
          </li>
        ))}
      </Members>
    </>
  );
}
