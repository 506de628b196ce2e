import type { DemoSite } from '../site';
import type { SiteModule } from './courses';
import { CLASS } from './users';

/** The options of each choice, by its instance id. */
const OPTIONS: Record<number, string[] | undefined> = {
  10240: ['On Monday, after the lecture', 'On Wednesday, by train', 'On Friday, with <em>everybody</em>’s bicycles'],
  10241: ['Cheese', 'Hummus', 'Tomatoes', 'Figs'],
  10242: ['The harbour crane', 'The lock', 'The old mill'],
  10243: ['Yes', 'No'],
  10244: ['The blue one', 'The red one', 'The green one'],
  10504: ['Keira', 'Noa', 'Whoever is late'],
};
const OTHERS = ['The rope bridge', 'The steel arch', 'The one without a railing'];

/** How many students of the class have answered from the start. */
const ANSWERED = 18;

export interface SiteChoiceOption {
  id: number;
  text: string;
}

export function optionsOf({ instance }: SiteModule): SiteChoiceOption[] {
  return (OPTIONS[instance] ?? OTHERS).map((text, index) => ({ id: instance * 10 + index, text }));
}

/** Ids of the options that users have chosen, by choice and then by user name. */
const answers = (): Map<number, Map<string, number[]>> => new Map();

export function answersOf(site: DemoSite, module: SiteModule): Map<string, number[]> {
  const all = site.state(answers);
  const options = optionsOf(module);
  const hasStarted = (module.dates?.['Opens'] ?? -1) < 0;
  const made =
    all.get(module.instance) ??
    new Map(
      hasStarted && module.id >= 9240
        ? CLASS.slice(-ANSWERED).map((username, index) => [username, [options[(index * index) % options.length].id]])
        : [],
    );
  all.set(module.instance, made);
  return made;
}
