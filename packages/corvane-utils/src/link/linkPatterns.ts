import { REBuilder } from 'linkify-it';

const nameCharacter = '[a-z\\d!#$%&*+\\/=?^_`\\{\\|\\}~\\-]';

/** The letters of scripts that put no blanks between words, as a class of a pattern. */
const spacelessLetter = '[\\p{scx=Han}\\p{scx=Hira}\\p{scx=Kana}\\p{scx=Hang}\\p{scx=Thai}]';

/** What follows an address without a blank: "谢谢" in "ann@firma.com谢谢". */
export const followingWords = new RegExp(`(?<=\\.[a-z]{2,63})${spacelessLetter}[^./?#]*$`, 'iu');

/**
 * The detector's own patterns want white space or a bracket in front of an address. People write
 * "Mail:ann@firma.de", "ann@firma.de;bob@firma.de" and, in Chinese, no blank at all.
 */
export class LinkPatterns extends REBuilder {
  override get_schema_search() {
    this.cache.schema_search ??= new RegExp(
      `(^|[^a-z\\d_.+-])(${this.get_schema_names().source})`,
      'gi',
    );
    return this.cache.schema_search;
  }

  /** After "https://", a host name may hold underscores, as those of many internal servers do. */
  override get_url_host_port() {
    const letter = this.get_pseudo_letter().source;
    const label = `(?:${letter}|(?:_|${letter})(?:[_\\-]|${letter}){0,61}${letter})`;
    this.cache.url_host_port ??= new RegExp(
      `(?:${this.get_ipv6_url_host().source}|(?:${label}\\.){0,10}${label})` +
        this.get_port().source +
        this.get_host_terminator().source,
    );
    return this.cache.url_host_port;
  }

  override get_mail_name_validator() {
    this.cache.mail_name_validator ??= new RegExp(
      `(?<!${nameCharacter}|[.@]|[\\p{L}--${spacelessLetter}])` +
        `(${nameCharacter}(?:${nameCharacter}|'|\\.(?=${nameCharacter})){0,63})$`,
      'iv',
    );
    return this.cache.mail_name_validator;
  }
}
