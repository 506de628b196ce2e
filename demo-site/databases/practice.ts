/*
 * Fills the databases with fields and entries to practise with. Each function adds the fields of a
 * database first and passes them to `write`, which looks up the values by field name and stores
 * them by field id. The values are given in the form in which `store` in ./contents leaves them,
 * since nothing here checks or converts them. Fields, entries and values take their ids from one
 * counter, so the order of the calls decides which ids they get.
 */
import { addComment } from '../functions/comments';
import { rateItem } from '../functions/rating';
import { CLASS } from '../data/users';
import type { DemoSite } from '../site';
import { addEntry, addField, contentFiles, nextId, type SiteEntry, type SiteField } from './databases';

/**
 * Keeps instance ids apart from course module ids: 235 becomes 1235, and 9200 becomes 10200.
 */
const FIRST = 1000;
/** The instance id of a database, calculated from its course module id. */
const databaseOf = (cmid: number): number => cmid + FIRST;

/**
 * Eight kinds with ten things each make 80 words, from "Stone arch" to "Narrow bench".
 */
const WORDS = ['Stone', 'Iron', 'Wooden', 'Hanging', 'Hidden', 'Broken', 'Painted', 'Narrow'].flatMap((kind) =>
  ['arch', 'pier', 'gate', 'step', 'lamp', 'chain', 'deck', 'rail', 'wall', 'bench'].map((thing) => `${kind} ${thing}`),
);

/**
 * A plain string is short for an object with only `content`. With `file`, `content` is the name of
 * the file and `file` its text.
 */
type Values = Record<string, string | { content: string; content1?: string; file?: string }>;

/** Adds an entry. The values are given by the names of the fields. */
function write(
  site: DemoSite,
  fields: SiteField[],
  username: string,
  values: Values,
  more: Parameters<typeof addEntry>[3] = {},
): SiteEntry {
  // The database is taken from the first field, so the list must not be empty and all its fields
  // must belong to the same database.
  const entry = addEntry(site, fields[0].dataid, username, more);
  for (const field of fields) {
    // A field without a value still gets a record, with empty content. A misspelt field name
    // therefore causes no error, but leaves the field empty.
    const value = values[field.name] ?? '';
    const { content, content1, file } =
      typeof value === 'string' ? ({ content: value } as { content: string; content1?: string; file?: string }) : value;
    // The id has to exist before the file is added, as it is part of the path.
    const stored = { id: nextId(site), content, content1 };
    entry.contents.set(field.id, stored);
    if (file) site.files.add(contentFiles(stored) + content, file);
  }
  return entry;
}

/** A picture of a bridge. Its colours depend on the index. */
function drawBridge(index: number): string {
  // Hues are angles, so values above 360 go round the circle: index 7 gives 459, which is the same
  // as 99.
  const hue = 200 + index * 37;
  // Two to four piers, spread evenly from x = 60 to x = 340. Index 1 gives 60, 200 and 340.
  const piers = Array.from({ length: 2 + (index % 3) }, (_, pier) => 60 + (pier * 280) / (1 + (index % 3)));
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 200"><rect width="400" height="200" fill="hsl(${hue} 50% 82%)"/>
    <path d="M0 150h400v50H0z" fill="hsl(${hue} 45% 45%)"/><path d="M0 104h400v12H0z" fill="hsl(${hue + 150} 25% 30%)"/>
    ${piers.map((x) => `<path d="M${x - 6} 104h12v62h-12zM${x - 60} 104q60 -${50 + index * 6} 120 0" fill="none" stroke="hsl(${hue + 150} 25% 30%)" stroke-width="8"/>`).join('')}</svg>`;
}

/**
 * The place is latitude, then longitude. These are entries, unlike the `BRIDGES` in ./templates,
 * which are settings of the same database.
 */
const BRIDGES: [
  name: string,
  city: string,
  year: number,
  material: string,
  place: [number, number],
  username: string,
  groupid: number,
][] = [
  ['Old stone bridge', 'Lisbon', 1748, 'Stone', [38.7267, -9.1675], 'mei', 5],
  ['Bridge of the weavers', 'Porto', 1886, 'Steel', [41.1399, -8.6094], 'samuel', 7],
  ['The long one', 'Lisbon', 1998, 'Steel', [38.7625, -9.0387], 'student', 5],
  ['Footbridge behind the school', 'Coimbra', 2006, 'Wood', [40.2033, -8.4103], 'lena', 8],
  ['Bridge on the equator', 'Quito', 1961, 'Stone', [0, -78.4558], 'student', 7],
];

function addBridges(site: DemoSite): void {
  const database = databaseOf(235);
  const fields = [
    addField(site, database, 'text', 'Name', { required: true }),
    addField(site, database, 'text', 'City', { required: true }),
    addField(site, database, 'number', 'Year'),
    addField(site, database, 'menu', 'Made of', { param1: 'Stone\nSteel\nWood' }),
    addField(site, database, 'picture', 'Picture', { param1: '100%' }),
    addField(site, database, 'latlong', 'Where'),
    addField(site, database, 'textarea', 'Story'),
  ];
  BRIDGES.forEach(([name, city, year, material, [latitude, longitude], username, groupid], index) => {
    // The first bridge is five days old and the last one day, so later ids are also newer.
    const entry = write(
      site,
      fields,
      username,
      {
        Name: name,
        City: city,
        Year: String(year),
        'Made of': material,
        Story: `<p>Nobody knows who has <em>built</em> it, but everybody in ${city} crosses it.</p>`,
        Picture: { content: `bridge${index}.svg`, content1: `${name} in ${city}`, file: drawBridge(index) },
        Where: { content: String(latitude), content1: String(longitude) },
      },
      { groupid, daysAgo: BRIDGES.length - index, tags: material === 'Stone' ? ['Stone'] : [] },
    );
    // Comments and ratings refer to the course module id 235, while fields and entries carry the
    // instance id 1235.
    const item = {
      contextlevel: 'module',
      instanceid: 235,
      component: 'mod_data',
      area: 'database_entry',
      itemid: entry.id,
    };
    if (index % 2 === 0) addComment(item, 'I have been there, too.', 'samuel', { site }, 1);
    // The ratings are 3, 4, 5, 3 and 4. The remainder keeps them within the scale of 5, however
    // many bridges are added.
    rateItem(
      { cmid: 235, component: 'mod_data', ratingarea: 'entry', assessed: 1, scale: 5 },
      entry.id,
      'admin',
      3 + (index % 3),
      { site },
    );
  });
}

/** Adds one field of each type. */
function addEveryType(site: DemoSite): void {
  const database = databaseOf(9200);
  // Lines end with "\r\n" here and with "\n" elsewhere. `findMistake` accepts both; a split at
  // "\n" alone would leave "By train\r", which doesn't equal the option that was sent.
  const options = 'By train\r\nBy boat\r\nOn foot';
  const add = (type: string, name: string, more?: Partial<SiteField>) => addField(site, database, type, name, more);
  const fields = [
    add('text', 'Title', { required: true, description: 'What others will look for' }),
    add('textarea', 'Report'),
    add('number', 'People'),
    add('date', 'Day'),
    add('menu', 'Season', { param1: 'Spring\nSummer\nAutumn\nWinter' }),
    add('radiobutton', 'Weather', { param1: 'Sun\nRain\nSnow' }),
    add('checkbox', 'Ways', { param1: options }),
    add('multimenu', 'Packed', { param1: 'Bread\r\nTea\r\nMap\r\nRope' }),
    add('url', 'Page', { param1: '1' }),
    add('latlong', 'Place'),
    add('picture', 'Photo', { param1: '320' }),
    add('file', 'Route', { param3: '1048576' }),
  ];
  // Several choices are joined by "##", dates are seconds in UTC, and a place has its latitude in
  // `content` and its longitude in `content1`.
  write(
    site,
    fields,
    'bilal',
    {
      Title: 'Up to the old tower',
      Report: '<p>Two hours up, <strong>one</strong> down. The last bench has the best view.</p>',
      People: '4',
      Day: String(Date.UTC(2026, 4, 9) / 1000),
      Season: 'Spring',
      Weather: 'Sun',
      Ways: 'By train##On foot',
      Packed: 'Bread##Tea',
      Page: 'https://www.example.com/tower',
      Place: { content: '41.5454', content1: '-8.4265' },
      Photo: { content: 'tower.svg', content1: 'A bridge below the tower', file: drawBridge(7) },
      Route: { content: 'route.txt', file: 'Left at the well, then always up.' },
    },
    { daysAgo: 3 },
  );
  // Eight of the twelve fields stay empty. "0" people is an answer, not a missing one.
  write(
    site,
    fields,
    'aino',
    { Title: 'Round the lake', Weather: 'Rain', Ways: 'On foot', People: '0' },
    { daysAgo: 1 },
  );
}

function addRecipes(site: DemoSite): void {
  const database = databaseOf(9201);
  const fields = [
    addField(site, database, 'text', 'Dish', { required: true }),
    addField(site, database, 'textarea', 'How it is made', { required: true }),
    addField(site, database, 'menu', 'Takes', { param1: 'Ten minutes\nAn hour\nAll day' }),
  ];
  const dishes = ['Onion soup', 'Rye bread', 'Lentils with lemon', 'Baked apples', 'Pancakes'];
  // The second and fourth dish aren't approved; the other three are.
  dishes.forEach((dish, index) =>
    write(
      site,
      fields,
      CLASS[index],
      {
        Dish: dish,
        'How it is made': `<p>Take what you have, and ${index + 2} spoons of patience.</p>`,
        Takes: ['Ten minutes', 'An hour', 'All day'][index % 3],
      },
      { daysAgo: 9 - index, approved: index % 2 === 0 },
    ),
  );
}

function addOthers(site: DemoSite): void {
  const books = [
    addField(site, databaseOf(9202), 'text', 'Book', { required: true }),
    addField(site, databaseOf(9202), 'text', 'Why you should read it'),
  ];
  // Here the first entry is the newest, in contrast to the other lists.
  ['The sea at night', 'Thirteen chairs', 'How birds count'].forEach((name, index) =>
    write(site, books, CLASS[index + 3], { Book: name, 'Why you should read it': 'It is short.' }, { daysAgo: index }),
  );

  const words = [
    addField(site, databaseOf(9203), 'text', 'Word', { required: true }),
    addField(site, databaseOf(9203), 'text', 'Meaning'),
  ];
  // The authors repeat once the class is used up. The ages run from 90 days for the first word to
  // 11 for the last.
  WORDS.forEach((word, index) =>
    write(
      site,
      words,
      CLASS[index % CLASS.length],
      { Word: word, Meaning: `The word number ${index + 1}` },
      { daysAgo: 90 - index },
    ),
  );

  const finds = [
    addField(site, databaseOf(9204), 'text', 'Find', { required: true }),
    addField(site, databaseOf(9204), 'date', 'Found on'),
  ];
  // Keeps positions 0, 4, 8, 12, 16 and 20 of the class, one for each find. The second index
  // counts these anew from 0, so `index * 4` is the position in the class again. With nine
  // positions to a group, the groups are 91, 91, 91, 92, 92 and 93.
  CLASS.slice(0, 24)
    .filter((_, index) => index % 4 === 0)
    .forEach((username, index) =>
      write(
        site,
        finds,
        username,
        {
          Find: ['A blue shard', 'A coin', 'Half a comb', 'A nail', 'A bone button', 'A key'][index],
          'Found on': String(Date.UTC(2026, 8, 3 + index) / 1000),
        },
        { groupid: 91 + Math.floor((index * 4) / 9), daysAgo: 6 - index },
      ),
    );

  // These databases have a field to fill in, but get no entries here.
  [9205, 9206, 9207].forEach((cmid) => addField(site, databaseOf(cmid), 'text', 'Name', { required: true }));
  const birds = [
    addField(site, databaseOf(9507), 'text', 'Bird', { required: true }),
    addField(site, databaseOf(9507), 'text', 'Where'),
  ];
  write(site, birds, 'keira', { Bird: 'Kingfisher', Where: 'Below the weir' });

  // The names contain characters with a meaning in HTML or in regular expressions, so they must be
  // escaped before they are used in either.
  const formulas = ['Q & A', 'Price < 10', 'Price (EUR)', 'Remarks'].map((name) =>
    addField(site, databaseOf(9208), 'text', name),
  );
  // In a replacement string of `String.replace`, "$&" stands for the matched text. Code that puts
  // this value into a template that way needs a function as the replacement to keep it unchanged.
  write(site, formulas, 'teacher', {
    'Q & A': 'What is {{ 6 * 7 }}?',
    'Price < 10': 'yes',
    'Price (EUR)': '$& 5',
    Remarks: '##delete## <b>not bold</b>',
  });
}

/** The entries that exist from the start. */
export function addPractice(site: DemoSite): void {
  // Seven fields come first, so with a fresh counter the first bridge has id 8 and its values 9 to
  // 15. Anything added before it shifts these ids.
  addBridges(site);
  addEveryType(site);
  addRecipes(site);
  addOthers(site);
}
