/*
 * Shows one template, or the state that stands in its place. The states are checked in a fixed
 * order: loading, then error, then nothing selected, and last the template with its title,
 * actions, mail details and body. It loads nothing itself; data, actions and the retry come from
 * the parent.
 */
import { IconButton, textEllipsisCss } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { HtmlRendererV2 } from 'mail-html-renderer';
import { Fragment, type ReactNode } from 'react';
import { styled, useTheme } from 'styled-components';
import { CentringWrapper, ErrorResult, SpinLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { assetsResolver } from '#web/service/assets/index.ts';
import { Secondary } from '../pageParts.tsx';

const TitleRow = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
  height: 56px;
  padding: 0 12px 0 24px;

  > h2 {
    ${textEllipsisCss}
    flex: 1;
    margin: 0;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }
`;

/**
 * `min-height: 0` lets this part shrink below the height of its content, so that it scrolls while
 * the title row stays in place.
 */
const Content = styled.div`
  flex: 1;
  min-height: 0;
  padding: 0 24px 16px;
  overflow: auto;
  outline-offset: -2px;

  > dl {
    display: grid;
    grid-template-columns: max-content minmax(0, 1fr);
    gap: 4px 12px;
    margin: 0 0 16px;
    padding-bottom: 12px;
    border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
    overflow-wrap: anywhere;
  }

  dd {
    margin: 0;
  }
`;

/**
 * The title also serves as the React key of the button, so two actions shown together need
 * different titles.
 */
export interface DetailAction {
  icon: ReactNode;
  title: string;
  onClick: () => unknown;
}

interface TemplatePreviewProps {
  detailLoading: boolean;
  detailError: BasicError | undefined;
  detailRetry: () => unknown;
  /**
   * Left out when no template is selected.
   */
  detailValue?: {
    name: string;
    body: string;
    mailInfoItems: readonly { label: string; value: string }[];
    bottomTip: ReactNode;
  };
  actions: readonly DetailAction[];
  /**
   * Shown below the picture if there is neither a template nor an error.
   */
  notSelectDetailText: string;
}

export function TemplatePreview({
  detailError,
  detailValue,
  actions,
  ...props
}: TemplatePreviewProps) {
  const { t } = useTranslation();
  const isDark = useTheme().colorScheme === 'dark';
  if (props.detailLoading) return <SpinLoading />;
  // Comes before the check for a value, so an error hides a template that is still there. The
  // actions are offered here too, which lets the user delete a template that can't be shown.
  if (detailError) {
    return (
      <ErrorResult
        errorCode={detailError.code}
        errorMessage={detailError.message || undefined}
        traceId={detailError.traceId}
        reload={props.detailRetry}
        extraActions={actions}
      />
    );
  }
  if (!detailValue) {
    // The dark theme adds a suffix, which makes the name `image/emptyShiningBox-dark.png`.
    const picture = assetsResolver.resolve(`image/emptyShiningBox${isDark ? '-dark' : ''}.png`);
    return (
      <CentringWrapper style={{ flexDirection: 'column', gap: 8 }}>
        <img src={picture} alt="" width={144} height={144} />
        <Secondary>{props.notSelectDetailText}</Secondary>
      </CentringWrapper>
    );
  }

  const { name, body, mailInfoItems, bottomTip } = detailValue;
  // `tabIndex` lets keyboard users focus the content and scroll it. The labels in the list are
  // React keys and have to differ. `bottomTip` stands outside the scrolling part and so remains in
  // view.
  return (
    <>
      <TitleRow>
        <h2 title={name}>{name}</h2>
        {actions.map((action) => (
          <IconButton key={action.title} {...action} />
        ))}
      </TitleRow>
      <Content role="group" aria-label={t('misctext.preview')} tabIndex={0}>
        {mailInfoItems.length > 0 && (
          <dl>
            {mailInfoItems.map(({ label, value }) => (
              <Fragment key={label}>
                <Secondary as="dt">{label}</Secondary>
                <dd>{value}</dd>
              </Fragment>
            ))}
          </dl>
        )}
        <HtmlRendererV2 body={body} title={t('template.body')} autoDarkMode={isDark} />
      </Content>
      {bottomTip}
    </>
  );
}
