/** Paper is white in every theme, so the printout takes no colours from it. */
export const paper = { ink: '#1a1a1a', faintInk: '#5c5c5c', rule: '#b8b8b8', faintRule: '#dcdcdc' };

export const EventHeight = 18;
export const EventGap = 2;
