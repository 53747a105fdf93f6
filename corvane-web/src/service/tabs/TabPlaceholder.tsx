/*
 * Draws a centred page with the current tab's icon and title, a fixed notice and optional
 * children. What it shows comes from the tab's definition, so one component serves any kind of
 * tab, but it has to be rendered where `useCurrentTab` finds a tab.
 */
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useCurrentTab } from '#web/hooks/host/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/**
 * The larger bottom padding, 72px against 24px at the top, lifts the centred content by 24px.
 */
const Page = styled.section`
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  box-sizing: border-box;
  height: 100%;
  padding: 24px 24px 72px;
  background: ${({ theme }) => theme.colorBackgroundDefault};
  text-align: center;

  h2 {
    margin: 20px 0 4px;
    font-size: ${({ theme }) => theme.fontSizeXL};
    font-weight: 600;
  }

  > p {
    max-width: 360px;
    margin: 0;
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

/**
 * Hidden from screen readers where it is used, since the heading already names the tab.
 */
const Badge = styled.div`
  display: grid;
  place-items: center;
  width: 72px;
  height: 72px;
  border-radius: 20px;
  color: ${({ theme }) => theme.colorLink};
  background: ${({ theme }) => theme.colorPrimary3};
`;

/** The view of a tab whose feature isn't part of this version. */
export function TabPlaceholder({ children }: { children?: ReactNode }) {
  const { t } = useTranslation();
  const { Icon, titleKey } = useCurrentTab().definition;
  return (
    <Page aria-label={t(titleKey)}>
      <Badge aria-hidden>
        <Icon size={32} />
      </Badge>
      <h2>{t(titleKey)}</h2>
      <p>{t('shell.tab.placeholder')}</p>
      {children}
    </Page>
  );
}

/** The `loadView` of such a tab. */
export const loadTabPlaceholder = async () => () => <TabPlaceholder />;
