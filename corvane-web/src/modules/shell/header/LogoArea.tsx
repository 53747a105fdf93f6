import { styled } from 'styled-components';
import { BrandMark } from '#web/components/index.ts';

const Logo = styled.h1`
  display: flex;
  gap: 8px;
  align-items: center;
  margin: 0;
  color: ${({ theme }) => theme.globalSearchTextActive};
  font-size: ${({ theme }) => theme.fontSizeL};
  font-weight: 600;
  letter-spacing: -0.01em;
`;

export function LogoArea() {
  return (
    <Logo>
      <BrandMark size={26} />
      CorVane
    </Logo>
  );
}
