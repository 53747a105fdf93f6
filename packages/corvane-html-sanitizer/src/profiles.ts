/** What one kind of untrusted HTML may keep. No profile can allow scripts or embedded content. */
export interface SanitizerProfile {
  /** Keeps `html`, `head` and `body` with their attributes; otherwise only the body's content. */
  wholeDocument?: boolean;
  /** Keeps `style` elements. Only safe where the result has a document to itself. */
  styleElements?: boolean;
  /** Keeps inline SVG and MathML. */
  svgAndMath?: boolean;
  /** Attributes to keep besides the standard ones. */
  extraAttributes?: readonly string[];
  /** Keeps links and sources with an unknown scheme, but never a script. */
  unknownSchemes?: boolean;
  /** Elements to drop as well. */
  forbiddenTags?: readonly string[];
  /**
   * Keeps the `src` of an `img`, or a `background`, that would be dropped for its scheme. Widens
   * nothing else.
   */
  isAllowedImageSrc?: (src: string) => boolean;
}

/** A mail body that is rendered in a sandboxed frame of its own. */
export const mailDocumentProfile: SanitizerProfile = {
  wholeDocument: true,
  styleElements: true,
  svgAndMath: true,
};

/** A mail body for the print window. */
export const printProfile: SanitizerProfile = { wholeDocument: true, styleElements: true };

/** HTML placed inside an existing document: a signature, a template, a translated segment. */
export const fragmentProfile: SanitizerProfile = {};

/** An answer of the assistant, whose links may lead into other applications. */
export const answerProfile: SanitizerProfile = { unknownSchemes: true, extraAttributes: ['rel'] };

/** HTML written into the editor, which marks indivisible links and restored quotes by attribute. */
export const editorProfile: SanitizerProfile = {
  svgAndMath: true,
  extraAttributes: ['contenteditable', '_quote'],
  // On the desktop, the pictures of a draft or a quoted mail have the attachment scheme.
  isAllowedImageSrc: (src) => /^(?:blob|corvane-desktop-mail-attachment):/.test(src),
};
