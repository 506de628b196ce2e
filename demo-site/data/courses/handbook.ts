/*
 * Generates a large course from three short word lists, with nothing random, so each call gives
 * the same ids, names and kinds. The section index picks material and topic, and index plus
 * position picks the kind of activity.
 */
import type { SiteCourse } from '../courses';
import { module, page } from './make';

const MATERIALS = ['Timber', 'Stone', 'Brick', 'Iron', 'Steel', 'Concrete', 'Glass', 'Rope', 'Earth', 'Ice'];
const TOPICS = ['origin', 'strength', 'joints', 'repair', 'cost'];
const KINDS = ['page', 'resource', 'quiz', 'url', 'forum', 'assign', 'page', 'folder', 'book', 'choice'];

const SECTIONS = 50;
const MODULES = 10;

/** A course with 500 activities, for finding what is slow. The user "busy" is in it. */
export const handbook = (): SiteCourse => ({
  id: 6,
  fullname: "The engineer's handbook",
  shortname: 'HANDBOOK',
  category: 1,
  format: 'topics',
  starts: -200,
  summary: '<p>Everything about everything that bears a load.</p>',
  students: ['busy'],
  teachers: ['teacher'],
  sections: Array.from({ length: SECTIONS }, (_, index) => {
    const material = MATERIALS[index % MATERIALS.length];
    // Moves on once the materials have gone round: index 23 gives Iron and joints. More than 50
    // sections would run past the last topic and leave it undefined.
    const topic = TOPICS[Math.floor(index / MATERIALS.length)];
    return {
      id: 600 + index,
      name: index ? `${material}: ${topic}` : 'General',
      summary: index ? `<p>What to know about the ${topic} of ${material.toLowerCase()}.</p>` : undefined,
      modules: Array.from({ length: MODULES }, (_, number) => {
        const modname = KINDS[(index + number) % KINDS.length];
        const name = `${material}, ${topic}, part ${number + 1}`;
        // Section index 12, position 3 gets id 6123. Multiplying by MODULES keeps the ids of
        // neighbouring sections apart.
        return module(6000 + index * MODULES + number, modname, name, {
          completion: number % 2 ? 'manual' : ['View'],
          ...(modname === 'page' && { files: page(`${name}.`) }),
          ...(modname === 'resource' && { files: { [`${name}.txt`]: name } }),
          ...(modname === 'url' && { link: 'https://example.com/handbook' }),
        });
      }),
    };
  }),
});
