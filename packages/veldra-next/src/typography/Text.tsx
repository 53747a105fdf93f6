import type { ComponentProps } from 'react';
import { css, styled } from 'styled-components';

const textCss = (size: number, lineHeight: number, weight: 'M' | 'R') => css`
  margin: 0;
  font-size: ${size}px;
  font-weight: ${weight === 'M' ? 500 : 400};
  line-height: ${lineHeight}px;
`;

/** The text styles. A name has the size, the weight (medium or regular) and the role. */
export const TextComponents = {
  '24M-H1': styled.h1`${textCss(24, 32, 'M')}`,
  '20M-H2': styled.h2`${textCss(20, 28, 'M')}`,
  '18M-H3': styled.h3`${textCss(18, 26, 'M')}`,
  '16M-H4': styled.h4`${textCss(16, 24, 'M')}`,
  '16R-H4': styled.h4`${textCss(16, 24, 'R')}`,
  '14M-H5': styled.h5`${textCss(14, 22, 'M')}`,
  '14R-Body': styled.div`${textCss(14, 22, 'R')}`,
  '13M-Paragraph': styled.p`${textCss(13, 20, 'M')}`,
  '13R-Paragraph': styled.p`${textCss(13, 20, 'R')}`,
  '12R-Footnote': styled.div`${textCss(12, 18, 'R')}`,
  '10R-Tiny': styled.div`${textCss(10, 14, 'R')}`,
};

export function Text({
  type = '14R-Body',
  ...others
}: { type?: keyof typeof TextComponents } & ComponentProps<'div'>) {
  // All of them take the properties of any element.
  const Component = TextComponents[type] as (typeof TextComponents)['14R-Body'];
  return <Component {...others} />;
}
