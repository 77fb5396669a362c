import { svg as airtable } from '@thesvg/icons/airtable';
import { svg as asana } from '@thesvg/icons/asana';
import { svg as box } from '@thesvg/icons/box';
import { svg as canva } from '@thesvg/icons/canva';
import { svg as cloudflare } from '@thesvg/icons/cloudflare';
import { svg as discord } from '@thesvg/icons/discord';
import { svg as dropbox } from '@thesvg/icons/dropbox';
import { svg as figma } from '@thesvg/icons/figma';
import { svg as github } from '@thesvg/icons/github';
import { svg as gitlab } from '@thesvg/icons/gitlab';
import { svg as gmail } from '@thesvg/icons/gmail';
import { svg as googleAnalytics } from '@thesvg/icons/google-analytics';
import { svg as googleCalendar } from '@thesvg/icons/google-calendar';
import { svg as googleDrive } from '@thesvg/icons/google-drive';
import { svg as googleSheets } from '@thesvg/icons/google-sheets';
import { svg as hubspot } from '@thesvg/icons/hubspot';
import { svg as jira } from '@thesvg/icons/jira';
import { svg as linear } from '@thesvg/icons/linear';
import { svg as onedrive } from '@thesvg/icons/microsoft-onedrive';
import { svg as outlook } from '@thesvg/icons/microsoft-outlook';
import { svg as notion } from '@thesvg/icons/notion';
import { svg as reddit } from '@thesvg/icons/reddit';
import { svg as salesforce } from '@thesvg/icons/salesforce';
import { svg as sentry } from '@thesvg/icons/sentry';
import { svg as slack } from '@thesvg/icons/slack';
import { svg as stripe } from '@thesvg/icons/stripe';
import { svg as supabase } from '@thesvg/icons/supabase';
import { svg as telegram } from '@thesvg/icons/telegram';
import { svg as todoist } from '@thesvg/icons/todoist';
import { svg as trello } from '@thesvg/icons/trello';
import { svg as vercel } from '@thesvg/icons/vercel';
import { svg as xTwitter } from '@thesvg/icons/x';
import { svg as youtube } from '@thesvg/icons/youtube';
import { svg as zapier } from '@thesvg/icons/zapier';
import { svg as zoom } from '@thesvg/icons/zoom';

/** SVG markup of the logos, by catalogue id. */
export const CONNECTOR_LOGOS: Readonly<Record<string, string>> = {
  airtable,
  asana,
  box,
  canva,
  cloudflare,
  discord,
  dropbox,
  figma,
  github,
  gitlab,
  gmail,
  'google-analytics': googleAnalytics,
  'google-calendar': googleCalendar,
  'google-drive': googleDrive,
  'google-sheets': googleSheets,
  hubspot,
  jira,
  linear,
  notion,
  onedrive,
  outlook,
  reddit,
  salesforce,
  sentry,
  slack,
  stripe,
  supabase,
  telegram,
  todoist,
  trello,
  vercel,
  'x-twitter': xTwitter,
  youtube,
  zapier,
  zoom,
};
