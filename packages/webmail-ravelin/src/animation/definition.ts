/** Lengths in pixels, angles in degrees. The functions apply in the order of the record. */
export type TransformValues = Partial<Record<keyof typeof transformUnits, number>>;

export interface AnimationFrame {
  /** A percentage. */
  p: string;
  transform?: TransformValues;
  /** Styles; a length is a number of pixels. */
  attributes?: Partial<Record<'top' | 'left' | 'width' | 'height' | 'opacity', number>> & {
    color?: string;
  };
}

export interface PlayParam {
  /** In milliseconds. */
  duration?: number;
  delay?: number;
  timing?: string;
  iteration?: number | 'infinite';
  direction?: PlaybackDirection;
  fill?: FillMode;
  transformOrigin?: string;
  perspective?: string;
  perspectiveOrigin?: string;
  backfaceVisibility?: string;
}

/** An animation as data. */
export interface AnimationDefinition {
  playParam: PlayParam;
  animSetting: {
    /** Names the kind of animation. */
    animType: string;
    /** Each further element starts this many milliseconds later. */
    domino?: number;
  };
  keyframe: AnimationFrame[];
}

const transformUnits = {
  perspective: 'px',
  translateX: 'px',
  translateY: 'px',
  translateZ: 'px',
  scaleX: '',
  scaleY: '',
  scale: '',
  skewX: 'deg',
  skewY: 'deg',
  rotate: 'deg',
  rotateX: 'deg',
  rotateY: 'deg',
} as const;

/** The frames as the browser takes them. */
export function toNativeFrames({ keyframe, playParam }: AnimationDefinition): Keyframe[] {
  const { timing = 'ease', transformOrigin, perspective, perspectiveOrigin } = playParam;
  const { backfaceVisibility } = playParam;
  const constant = { transformOrigin, perspective, perspectiveOrigin, backfaceVisibility };
  const constantStyles = Object.entries(constant).filter(([, value]) => value !== undefined);
  return keyframe.map(({ p, transform, attributes = {} }) => ({
    ...Object.fromEntries(constantStyles),
    ...Object.fromEntries(
      Object.entries(attributes).map(([name, value]) => [
        name,
        typeof value === 'number' && name !== 'opacity' ? `${value}px` : value,
      ]),
    ),
    ...(transform && { transform: composeTransform(transform) }),
    easing: timing,
    offset: Number.parseFloat(p) / 100,
  }));
}

function composeTransform(transform: TransformValues): string {
  return Object.entries(transform)
    .map(([name, value]) => `${name}(${value}${transformUnits[name as keyof TransformValues]})`)
    .join(' ');
}
