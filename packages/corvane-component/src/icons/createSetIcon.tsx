import { memo, type SVGProps } from 'react';
import { IconSvg } from 'veldra-next/icons';

type SetIconProps = SVGProps<SVGSVGElement>;

function SetIcon({ children, ...props }: SetIconProps) {
  return (
    <IconSvg width="1em" height="1em" fill="none" className="pallicon" {...props}>
      {children}
    </IconSvg>
  );
}

/** Makes an icon that takes the font size and the text colour of its surroundings. */
export function createSetIcon(viewBox: string, fillRule: 'evenodd' | 'nonzero', path: string) {
  return memo((props: SetIconProps) => (
    <SetIcon viewBox={viewBox} {...props}>
      <path d={path} fill="currentColor" fillRule={fillRule} />
    </SetIcon>
  ));
}

/** Makes such an icon whose first path takes the text colour while the second stays blue. */
export function createTwoColorSetIcon(viewBox: string, textColored: string, blue: string) {
  return memo((props: SetIconProps) => (
    <SetIcon viewBox={viewBox} {...props}>
      <path d={textColored} fill="currentColor" />
      <path d={blue} fill="#0089FF" fillRule="evenodd" />
    </SetIcon>
  ));
}
