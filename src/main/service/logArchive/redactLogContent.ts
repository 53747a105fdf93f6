const mask = '[redacted]';
const secretName = String.raw`[\w-]*(?:token|secret|password|passwd|verifier|credential|ticket|api_?key)[\w-]*`;

/** Each keeps its first group and masks the rest of its match. */
const rules = [
  // A tail can begin in the middle of a secret, after its label.
  /^((?:\S{0,15}\s+)?)[\w.~+/=%-]{16,}/,
  /\b((?:Bearer|Basic)(?: |%20))[\w.~+/=%-]+/gi,
  /\b((?:set-)?cookie\\*"?\s*[:=]\s*)[^\n]+/gi,
  // Quoted values, in JSON and in JSON that is itself inside a JSON string.
  new RegExp(
    String.raw`(?<![\w-])(${secretName}\\*["']?\s*[:=]\s*\\*["'])(?:[^"'\\\n]|\\[^"'\\])*`,
    'gi',
  ),
  new RegExp(String.raw`(?<![\w-])(${secretName}(?:\s*[:=]\s*|%3D|%22%3A%22))[^\s"'\\&,;}]+`, 'gi'),
  /([?&](?:code|state|sid|signature)=)[^\s"'\\&]+/gi,
  /()\beyJ[\w-]+\.[\w-]+\.[\w-]*/g,
];

/** Masks tokens, passwords and cookies in a piece of a log. */
export function redactLogContent(content: Buffer): Buffer {
  // Latin-1 maps bytes one to one, so a character cut at the tail's start does no harm.
  const text = rules.reduce(
    (redacted, rule) => redacted.replace(rule, `$1${mask}`),
    content.toString('latin1'),
  );
  return Buffer.from(text, 'latin1');
}
