/*
 * Builds the course with id 1, which holds the front page of the site: a block with opening hours,
 * a news forum and a welcome page.
 */
import type { SiteCourse } from '../courses';
import { module, page } from './make';

/**
 * It lists no students or teachers. The two strings given to the welcome page become two separate
 * paragraphs in its index.html.
 */
export const siteHome = (): SiteCourse => ({
  id: 1,
  fullname: 'Kestro Demo',
  shortname: 'demo',
  summary: '',
  category: 0,
  format: 'site',
  students: [],
  teachers: [],
  blocks: [
    { id: 11, name: 'html', title: 'Opening hours', content: '<p>The library is open on weekdays from 9 to 19.</p>' },
  ],
  sections: [
    { id: 1, name: 'General', modules: [module(101, 'forum', 'Site news')] },
    {
      id: 2,
      name: 'Welcome',
      summary: '<p>Look around. Nothing can break, and at the next start all is as before.</p>',
      modules: [
        module(102, 'page', 'How to find your way', {
          files: page(
            'Your courses are under “My courses”. What is due stands on the dashboard.',
            'If you are stuck, write to support.',
          ),
        }),
      ],
    },
  ],
});
