import { RightArrowOutlinedIcon, TextStyleButton } from 'corvane-component';
import type { MouseEventHandler, ReactNode } from 'react';
import { styled } from 'styled-components';

const Button = styled(TextStyleButton)`
  display: inline-flex;
  align-items: center;
  gap: 2px;
  color: ${({ theme }) => theme.colorLinkPrimary};
`;

export function ArrowLinkButton({
  label,
  onClick,
  disabled,
}: {
  label: ReactNode;
  onClick: MouseEventHandler;
  disabled?: boolean;
}) {
  return (
    <Button disabled={disabled} onClick={disabled ? undefined : onClick}>
      {label}
      <RightArrowOutlinedIcon size={12} />
    </Button>
  );
}
