import {
  IconButton,
  type IconButtonProps,
  LazyTooltipText,
  MailLOutlinedIcon,
  ReadEmailLOutlinedIcon,
} from 'corvane-component';
import { styled } from 'styled-components';
import { type ReadToggleProps, useToggleRead } from '../status/useToggleRead.ts';

export const toolbarIconSize = 16;

/** Shows while its row is hovered or has the focus, and always with `data-keep-visible`. */
export const MailToolbarCell = styled.span`
  position: relative;
  display: inline-flex;
  color: ${({ theme }) => theme.colorTextSecondary};

  :is([data-mail-id], [data-session-id]):not(:hover, :focus-within, :has([data-popup-open='true']))
    &:not([data-keep-visible='true']) {
    visibility: hidden;
  }
`;

/** Colours the icon of a mark that is set. */
export const MailMarkTrigger = styled.span`
  display: inline-flex;

  &[data-mark='ChangeToImportantMatter'] {
    color: ${({ theme }) => theme.colorWarning};
  }

  &[data-mark='ChangeToFollowUpMatter'] {
    color: ${({ theme }) => theme.colorError};
  }

  &[data-mark='ChangeToCompleteMatter'] {
    color: ${({ theme }) => theme.colorSuccess};
  }
`;

/** Its tooltip is mounted only while the pointer rests on it. */
export function MailToolbarButton(props: IconButtonProps) {
  return (
    <LazyTooltipText
      style={{ display: 'inline-flex' }}
      renderTitle={() => !props['aria-expanded'] && props.title}
    >
      <IconButton size={24} hasTooltip {...props} />
    </LazyTooltipText>
  );
}

export function MailReadToggleButton(props: ReadToggleProps) {
  const Icon = props.isRead ? MailLOutlinedIcon : ReadEmailLOutlinedIcon;
  return <MailToolbarButton {...useToggleRead(props)} icon={<Icon size={toolbarIconSize} />} />;
}
