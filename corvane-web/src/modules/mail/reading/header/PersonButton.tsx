import { TextStyleButton, textEllipsisCss } from 'corvane-component';
import { parseAddr } from 'corvane-spec';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { ControlledPeopleInfoCardMenu } from '#web/modules/people/index.ts';

const Anchor = styled.span`
  position: relative;
  display: inline-flex;
  min-width: 0;
  max-width: 100%;
`;

const Button = styled(TextStyleButton)`
  ${textEllipsisCss}
  min-width: 0;
  line-height: inherit;
  text-align: start;
  user-select: text;

  &[aria-expanded='true'] {
    color: ${({ theme }) => theme.colorLinkPrimary};
  }
`;

/** A name that opens the people card of its address. The card's popover mounts on demand. */
export function PersonButton({
  email,
  name,
  style,
  children,
}: {
  email: string;
  name: string;
  style?: CSSProperties;
  children: ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Anchor style={style}>
      <Button
        title={email}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen && parseAddr(email).isOk())}
      >
        {children}
      </Button>
      {isOpen && (
        <ControlledPeopleInfoCardMenu
          address={email}
          displayName={name}
          placement="bottomLeft"
          visible
          onVisibleChange={setIsOpen}
        >
          <span style={{ position: 'absolute', inset: 0, cursor: 'pointer' }} />
        </ControlledPeopleInfoCardMenu>
      )}
    </Anchor>
  );
}
