/*
 * Renders a person as an avatar beside two lines, the name above the address. Without a name the
 * address takes its place, and a detail follows the address after a dot.
 */
import { textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { MailAvatarV2 } from '#web/components/index.ts';

/**
 * The zero minimum lets the text column shrink below its content's width, so long names can be cut
 * off.
 */
const Option = styled.span`
  display: grid;
  grid-template-columns: auto minmax(0, 1fr);
  align-items: center;
  gap: 8px;
  line-height: 18px;
`;

const Name = styled.span`
  ${textEllipsisCss}
  display: block;
  color: ${({ theme }) => theme.colorTextPrimary};
`;

const Address = styled(Name)`
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

export function PersonOption(props: { email: string; name: string; detail?: string }) {
  const { email, name, detail } = props;
  return (
    <Option>
      <span aria-hidden>
        <MailAvatarV2 displayEmail={email} displayName={name} size="m" />
      </span>
      <span>
        <Name>{name || email}</Name>
        <Address>{detail ? `${email} · ${detail}` : email}</Address>
      </span>
    </Option>
  );
}
