import { styled } from 'styled-components';
import type { DesktopAccountInfo } from '#web/hooks/index.ts';

const Circle = styled.span`
  display: grid;
  flex: none;
  place-items: center;
  border-radius: 50%;
  color: ${({ theme }) => theme.mailGroupAvatarColor};
  background: ${({ theme }) => theme.mailGroupAvatarBackgrounColor};
  font-weight: 600;
  line-height: 1;

  &::before {
    content: attr(data-initials);
  }
`;

/** An account's avatar that needs no service, so it also works for an account that is offline. */
export function AccountInitials({
  account: { displayName, email },
  size,
}: {
  account: Pick<DesktopAccountInfo, 'displayName' | 'email'>;
  size: number;
}) {
  const words = (displayName || email).trim().split(/\s+/, 2);
  return (
    <Circle
      aria-hidden
      data-initials={words.map(([letter]) => letter?.toUpperCase()).join('')}
      style={{ width: size, height: size, fontSize: Math.round(size * 0.4) }}
    />
  );
}
