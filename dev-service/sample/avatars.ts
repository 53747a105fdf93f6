/*
 * Draws small cartoon portraits for some of the sample people. A map keyed by mail address holds
 * the colours, and `drawAvatar` hands `drawPicture` a function that picks the colour of each
 * pixel. The figure is a stack of ovals tested from front to back, so the first match wins.
 */
import { type Color, drawPicture } from './drawPicture.ts';
import { greta, jonas, liWei, mei, omar, priya, sofia } from './people.ts';

interface Portrait {
  backdrop: Color;
  skin: Color;
  hair: Color;
  shirt: Color;
  hasLongHair: boolean;
}

/**
 * Has to stand above the map, which reads it while the module loads.
 */
const black: Color = [38, 34, 40];
const brown: Color = [96, 62, 42];

/** As in any mailbox, only some people have a picture. */
const portraits = new Map<string, Portrait>([
  [jonas.email, portrait([205, 224, 246], [126, 84, 60], black, [44, 72, 130], false)],
  [mei.email, portrait([250, 222, 214], [240, 204, 172], black, [176, 70, 74], true)],
  [greta.email, portrait([208, 234, 222], [246, 212, 190], [214, 170, 96], [42, 110, 92], true)],
  [omar.email, portrait([246, 232, 198], [204, 154, 116], black, [84, 92, 108], false)],
  [priya.email, portrait([228, 218, 246], [184, 128, 92], black, [110, 72, 160], true)],
  [sofia.email, portrait([252, 228, 196], [226, 178, 142], brown, [214, 112, 52], true)],
  [liWei.email, portrait([210, 232, 238], [236, 200, 166], black, [40, 104, 128], false)],
]);

/**
 * Being a hoisted function declaration, it can be called by the map above it; an arrow function in
 * a const would throw there.
 */
function portrait(backdrop: Color, skin: Color, hair: Color, shirt: Color, hasLongHair: boolean) {
  return { backdrop, skin, hair, shirt, hasLongHair };
}

/** A square PNG portrait; nothing for somebody without one. */
export function drawAvatar(email: string, size: number): Buffer | undefined {
  // Only the address asked for is lowercased, so the map finds a person only if the key is in
  // lower case already.
  const person = portraits.get(email.toLowerCase());
  if (!person) return undefined;
  return drawPicture(size, size, (x, y) => {
    // Radii are fractions of the picture's side. For the face, the point (0.5, 0.6) gives 0.15 /
    // 0.19 = 0.79, which is below 1 and so inside.
    const isInOval = (centerY: number, radiusX: number, radiusY: number) =>
      Math.hypot((x - 0.5) / radiusX, (y - centerY) / radiusY) < 1;
    // The limit on y leaves a forehead for the hair: at (0.5, 0.3) the face oval matches, but the
    // test falls through to the hair.
    if (isInOval(0.45, 0.17, 0.19) && y > 0.33) return person.skin;
    if (isInOval(0.38, 0.2, 0.2)) return person.hair;
    if (isInOval(0.66, 0.075, 0.11)) return person.skin;
    if (isInOval(1.04, 0.4, 0.34)) return person.shirt;
    // Long hair is tested last and so shows only behind the head, neck and shirt.
    return person.hasLongHair && isInOval(0.5, 0.235, 0.29) ? person.hair : person.backdrop;
  });
}
