// Lists what each language, or only those given, still lacks. `npm run translations -- fr_FR`
import {
  readCatalogues,
  readSameAsEnglish,
  translatedLanguages,
} from './translations/catalogueSets.ts';
import { compareCatalogue } from './translations/compareCatalogue.ts';

const chosen = process.argv.slice(2);
const unknown = chosen.filter((language) => !translatedLanguages.includes(language));
if (unknown.length > 0) {
  console.error(`Not a language of the client: ${unknown.join(', ')}.`);
  console.error(`It is translated into ${translatedLanguages.join(', ')}.`);
  process.exit(1);
}
for (const language of chosen.length > 0 ? chosen : translatedLanguages) {
  const sameAsEnglish = readSameAsEnglish(language);
  for (const { path, english, translated } of readCatalogues(language)) {
    const problems = compareCatalogue(english, translated, { language, sameAsEnglish });
    console.log(`${path}: ${problems.length === 0 ? 'complete' : `${problems.length} to do`}`);
    if (chosen.length > 0) for (const problem of problems) console.log(`  ${problem}`);
  }
}
