// Runs all files in `bench`, or the named ones, and prints each figure with its verdict.
import { globSync } from 'node:fs';
import { basename, join } from 'node:path';
import { type Figure, formatFigure } from '../bench/support/figure.ts';

/** What a file in `bench` exports. */
interface Benchmark {
  name: string;
  run(): Promise<Figure[]>;
}

const folder = join(import.meta.dirname, '../bench');
const known = globSync('*.ts', { cwd: folder })
  .map((file) => basename(file, '.ts'))
  .sort();
const wanted = process.argv.slice(2);

const unknown = wanted.filter((key) => !known.includes(key));
if (unknown.length > 0) {
  console.error(`Unknown benchmark: ${unknown.join(', ')}. Choose from: ${known.join(', ')}`);
  process.exit(1);
}

for (const key of wanted.length > 0 ? wanted : known) {
  const benchmark: Benchmark = await import(join(folder, `${key}.ts`));
  console.log(`\n${benchmark.name}`);
  // Some take minutes.
  const timer = setInterval(() => console.log('  …'), 30_000);
  const figures = await benchmark.run();
  clearInterval(timer);
  for (const figure of figures) console.log(`  ${formatFigure(figure)}`);
}
