/*
 * Fills the forums of a demo site with discussions, replies and one rating. addPractice is the
 * entry point; forumsOf calls it once and marks the work as done beforehand. Everything is stored
 * through addDiscussion and addPost, which hand out ids by counting up, so the order of the calls
 * decides which id a discussion or post gets. Dates are given in days before now, so the content
 * keeps its age whenever the site is started.
 */
import type { DemoSite } from '../site';
import { rateItem } from '../functions/rating';
import { bilingual } from '../text-filter';
import { addDiscussion, addPost } from './discussions';

/**
 * Distance between a course module id and the instance id of its forum: module 201 has forum 1201,
 * and 9046 has 10046.
 */
const FIRST = 1000;
/** The instance id of a forum, calculated from its course module id. */
const forumOf = (cmid: number): number => cmid + FIRST;

/**
 * Some entries are plain text and the last one is HTML with its own paragraph, so code that wraps
 * them has to cope with both.
 */
const OPINIONS = [
  'I cross one every day and have never looked up.',
  'Ours is made of iron, and it sings when a tram goes over it.',
  'How do you know that it is stone all the way through?',
  'The old one went down in the flood. The new one has no pillars in the water.',
  bilingual('Agreed.', 'Einverstanden.'),
  '<p>Three things that I have found out:</p><ul><li>it is older than the town hall,</li><li>nobody knows who has built it,</li><li>it has never been closed.</li></ul>',
];

/** The discussions that exist from the start. */
export function addPractice(site: DemoSite): void {
  // On a new site these four discussions get the ids 1 to 4. A discussion inserted here or further
  // up shifts the ids of all that follow.
  for (const cmid of [201, 9040]) {
    addDiscussion(
      site,
      forumOf(cmid),
      'Welcome',
      { username: 'teacher', message: '<p>Good to have you here. Say hello!</p>', daysAgo: 9 },
      { pinned: true },
    );
    addDiscussion(site, forumOf(cmid), 'No class on Friday', {
      username: 'teacher',
      message: '<p>We are out at the bridge. Bring boots.</p>',
      daysAgo: 1,
    });
  }
  addGroupDiscussions(site);
  addGeneral(site);

  addDiscussion(site, forumOf(9042), 'Why do arches need wood?', {
    username: 'teacher',
    message: '<p>Answer first, then see what others say.</p>',
    daysAgo: 3,
  });
  // Kept in a variable because addPost needs the discussion. Without a parent, the reply goes to
  // the first post.
  const only = addDiscussion(site, forumOf(9043), 'One question for all', {
    username: 'teacher',
    message: '<p>Which bridge would you save?</p>',
    daysAgo: 6,
  });
  addPost(site, only, { username: 'bilal', message: '<p>The wooden one.</p>', daysAgo: 5 });
  addDiscussion(
    site,
    forumOf(9044),
    'It was nice',
    { username: 'chiara', message: '<p>Thank you all!</p>', daysAgo: 20 },
    { locked: true },
  );

  const rated = addDiscussion(site, forumOf(9045), 'My best idea', {
    username: 'aino',
    message: '<p>Bridges that fold away at night.</p>',
    daysAgo: 2,
  });
  const answer = addPost(site, rated, { username: 'bilal', message: '<p>Where would the cats go?</p>', daysAgo: 1 });
  rateItem({ cmid: 9045, component: 'mod_forum', ratingarea: 'post', assessed: 1, scale: 5 }, answer.id, 'admin', 4, {
    site,
  });
  addDiscussion(site, forumOf(9501), 'Who sings?', {
    username: 'keira',
    message: '<p>I have a guitar, and no voice.</p>',
    daysAgo: 1,
  });
  addLong(site, 'Five hundred opinions', 500);
  addLong(site, 'Twenty opinions', 20);
  addInsight(site);
}

/** Adds a prediction of the site, which asks the teacher for an opinion on it. */
function addInsight(site: DemoSite): void {
  // The link becomes part of an HTML message, so the ampersand between the parameters is written
  // as an entity.
  const link = (action: string, name: string): string =>
    `<a href="${site.url}/report/insights/action.php?action=${action}&amp;predictionid=12">${name}</a>`;
  addDiscussion(site, forumOf(9040), 'Somebody may need help', {
    username: 'admin',
    daysAgo: 0.5,
    message: `<p>Dmitri has not been here for three weeks.</p><p>${link('useful', 'Useful')} · ${link('notuseful', 'Not useful')}</p>`,
  });
}

function addGroupDiscussions(site: DemoSite): void {
  const forum = forumOf(212);
  const one = addDiscussion(
    site,
    forum,
    'The iron one by the mill',
    { username: 'mei', message: '<p>Four rivets are missing, and it stands.</p>', daysAgo: 4 },
    { groupid: 5 },
  );
  addPost(site, one, { username: 'student', message: '<p>Which ones?</p>', daysAgo: 3 });
  addPost(site, one, { username: 'mei', message: '<p>The ones in the middle, of all places.</p>', daysAgo: 2 });
  addDiscussion(
    site,
    forum,
    'A rope over the creek',
    { username: 'samuel', message: '<p>Does that count?</p>', daysAgo: 3 },
    { groupid: 7 },
  );
  addDiscussion(
    site,
    forumOf(222),
    'Under the railway',
    { username: 'lena', message: '<p>Nine of them in a row.</p>', daysAgo: 2 },
    { groupid: 8 },
  );
  addDiscussion(site, forumOf(222), 'Where to look for arches', {
    username: 'teacher',
    message: '<p>Cellars have them, too.</p>',
    daysAgo: 5,
  });
}

function addGeneral(site: DemoSite): void {
  const names = ['aino', 'bilal', 'chiara', 'dmitri', 'elif', 'farah'];
  // Counts down so that the oldest discussion is added first: number 24 is 24 days old and number
  // 1 is one day old. Ids therefore rise with the dates. The tags go to the numbers 23 and 1,
  // which leave 1 when divided by 22.
  for (let number = 24; number >= 1; number--) {
    const discussion = addDiscussion(site, forumOf(9041), `Bridge number ${number}`, {
      username: names[number % names.length],
      message: `<p>${OPINIONS[number % OPINIONS.length]}</p>`,
      daysAgo: number,
      tags: number % 22 === 1 ? ['bridges', 'C#'] : undefined,
    });
    // Gives 0 to 3 replies: none for number 24, three for number 23. Each is 0.2 days younger than
    // the one before, so those of number 23 are 22.8, 22.6 and 22.4 days old, which is still
    // before number 22 begins.
    for (let reply = 0; reply < number % 4; reply++) {
      addPost(site, discussion, {
        username: names[(number + reply + 1) % names.length],
        message: `<p>${OPINIONS[(number + reply + 1) % OPINIONS.length]}</p>`,
        daysAgo: number - 0.2 * (reply + 1),
      });
    }
  }
}

/** Adds a discussion with many posts, some of which are replies to replies to replies. */
function addLong(site: DemoSite, name: string, count: number): void {
  const names = ['aino', 'bilal', 'chiara', 'dmitri', 'elif', 'farah', 'gustavo', 'hana'];
  const ids: number[] = [];
  const discussion = addDiscussion(site, forumOf(9046), name, {
    username: 'teacher',
    message: '<p>Everybody says one thing. Then another.</p>',
    daysAgo: 60,
  });
  // Starts at 1 because the first post, added with the discussion, counts as well: a count of 20
  // gives 19 replies.
  for (let number = 1; number < count; number++) {
    // Every fifth post answers the first post. The others go back 1 to 7 places in the list of
    // replies: number 8 takes the second to last, which is number 6. Where the list is still too
    // short, as for number 1, the result is undefined and addPost falls back to the first post.
    const parent = number % 5 ? ids.at(-1 - (number % 7)) : undefined;
    const post = addPost(site, discussion, {
      username: names[number % names.length],
      parent,
      daysAgo: 60 - number / 10,
      message: `<p>${number}: ${OPINIONS[number % OPINIONS.length].replace(/^<p>/, '')}`,
    });
    ids.push(post.id);
  }
}
