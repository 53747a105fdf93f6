/** Comments, and elements whose content is no text. What is unterminated reaches to the end. */
export const invisibleMarkup =
  /<!--[\s\S]*?(?:-->|$)|<(style|script|title)\b[\s\S]*?(?:<\/\1\s*>|$)/gi;

export const markupTag = /<[a-z/!?][^>]*(?:>|$)/gi;
