import { svg as anthropic } from '@thesvg/icons/anthropic';
import { svg as deepseek } from '@thesvg/icons/deepseek';
import { svg as doubao } from '@thesvg/icons/doubao';
import { svg as google } from '@thesvg/icons/google-gemini';
import { svg as kimi } from '@thesvg/icons/kimi';
import { variants as meta } from '@thesvg/icons/meta';
import { svg as minimax } from '@thesvg/icons/minimax';
import { svg as mistral } from '@thesvg/icons/mistral';
import { svg as nanoBanana } from '@thesvg/icons/nano-banana-google';
import { svg as openai } from '@thesvg/icons/openai';
import { svg as qwen } from '@thesvg/icons/qwen';
import { svg as siliconflow } from '@thesvg/icons/siliconcloud-siliconflow';
import { svg as volcengine } from '@thesvg/icons/volcengine';
import { svg as xai } from '@thesvg/icons/xai';
import { svg as zhipu } from '@thesvg/icons/zhipu';
import type { ProviderId } from '../providers/providers';

interface ProviderMark {
  /** SVG markup. */
  svg: string;
  /** For the parts without a colour of their own. Defaults to the text colour. */
  color?: string;
}

/** Doesn't include the product's own models, which show the mascot. */
const marks: Record<Exclude<ProviderId, 'zibbo'>, ProviderMark> = {
  openai: inTextColor(openai),
  anthropic: inTextColor(anthropic),
  google: inOwnColors(google),
  'nano-banana': inOwnColors(nanoBanana),
  deepseek: inOwnColors(deepseek),
  // The coloured logo has a gradient with an id, which would be in the page once for each icon.
  meta: inOwnColors(meta.mono ?? '', '#0467DF'),
  mistral: inOwnColors(mistral),
  xai: inTextColor(xai),
  kimi: inOwnColors(kimi, '#16191E'),
  qwen: inTextColor(qwen),
  doubao: inOwnColors(doubao),
  volcengine: inOwnColors(volcengine),
  minimax: inOwnColors(minimax),
  zhipu: inOwnColors(zhipu),
  siliconflow: inOwnColors(siliconflow),
};

/** The logos by provider key. */
export const PROVIDER_ICONS: ReadonlyMap<string, ProviderMark> = new Map(Object.entries(marks));

/** Changes the white of a logo with a single colour to the text colour. */
function inTextColor(svg: string): ProviderMark {
  return inOwnColors(svg.replaceAll(/fill="#f{3,4}"/g, 'fill="currentColor"'));
}

/** Removes the SVG's title, which would count as text of the page. */
function inOwnColors(svg: string, color?: string): ProviderMark {
  return { svg: svg.replace(/<title>.*?<\/title>/, ''), color };
}
