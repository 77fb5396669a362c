/**
 * German descriptions of AI models, keyed by 'model_desc.' plus a model id. Ids may contain dots
 * and capitals, as in 'gpt-5.6-sol' and 'MiniMax-M3', so splitting a key at its dots would break
 * the id. Many models appear twice, with and without 'cloud-', and a change of wording has to be
 * made in both places. Removing 'cloud-' doesn't always give the other key: 'cloud-gemini-3.1-pro'
 * stands beside 'gemini-3.1-pro-preview'. Most texts hold a Markdown link, which shows as raw
 * brackets unless it is rendered. Numbers follow German style, so 1.05M is written "1,05M".
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro':
    'Das Spitzenmodell von ByteDance für Nachdenken, Programmieren, Werkzeuge und Bilder. 256K Kontext.',
  'model_desc.cloud-doubao-seed-2.1-turbo':
    'Ein schnelles, günstiges Modell von ByteDance für den Alltag. 128K Kontext.',
  'model_desc.cloud-claude-opus-4-8':
    'Claude Opus 4.8 von [Anthropic](https://www.anthropic.com). Für anspruchsvolle Analysen und Programmierung. 1M Kontext.',
  'model_desc.cloud-claude-sonnet-4-6':
    'Claude Sonnet 4.6 von [Anthropic](https://www.anthropic.com). Klug und schnell zugleich, für die tägliche Arbeit. 1M Kontext.',
  'model_desc.cloud-claude-haiku-4-5':
    'Claude Haiku 4.5 von [Anthropic](https://www.anthropic.com). Sehr schnell, ideal für einfache Aufgaben. 200K Kontext.',
  'model_desc.cloud-gpt-6-astra':
    'GPT-6 Astra von [OpenAI](https://openai.com). Für schwierige Denkaufgaben und lange, mehrstufige Arbeiten. 1,05M Kontext, 128K Ausgabe.',
  'model_desc.cloud-gpt-5.6-sol':
    'GPT-5.6 Sol von [OpenAI](https://openai.com). Für die schwersten Denk-, Programmier- und mehrstufigen Aufgaben. 1M Kontext.',
  'model_desc.cloud-gpt-5.6-terra':
    'GPT-5.6 Terra von [OpenAI](https://openai.com). Ausgewogene Qualität für die tägliche Arbeit. 1M Kontext.',
  'model_desc.cloud-gpt-5.6-luna':
    'GPT-5.6 Luna von [OpenAI](https://openai.com). Schnell und günstig, für viele kurze Aufgaben. 1M Kontext.',
  'model_desc.cloud-gemini-3.1-pro':
    'Gemini 3.1 Pro von [Google DeepMind](https://deepmind.google). Denkt vor dem Antworten nach, für mehrstufige Aufgaben. 1M Kontext.',
  'model_desc.cloud-gemini-3.7-flash':
    'Gemini 3.7 Flash von [Google DeepMind](https://deepmind.google). Schnell, denkt nach und versteht Bilder. 1M Kontext.',
  'model_desc.cloud-gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite von [Google DeepMind](https://deepmind.google). Das günstigste Gemini-Modell, für viele kurze Aufgaben. 1M Kontext.',
  'model_desc.cloud-grok-4.6':
    'Grok 4.6 von [xAI](https://x.ai). Einstellbarer Denkaufwand, Bildeingabe und Live-Suche. 500K Kontext.',
  'model_desc.cloud-grok-4.5':
    'Grok 4.5 von [xAI](https://x.ai). Denkt schnell, mit Bildeingabe und Live-Suche. 500K Kontext.',
  'model_desc.cloud-deepseek-v4-flash':
    'DeepSeek V4 Flash von [DeepSeek](https://www.deepseek.com). Schnell, mit einstellbarem Denkaufwand. 1M Kontext.',
  'model_desc.cloud-deepseek-v4-pro':
    'DeepSeek V4 Pro von [DeepSeek](https://www.deepseek.com). Das Spitzenmodell von DeepSeek, mit einstellbarem Denkaufwand. 1M Kontext.',
  'model_desc.cloud-grok-imagine-image':
    'Grok Imagine von [xAI](https://x.ai). Erstellt und bearbeitet Bilder nach einem Prompt.',
  'model_desc.cloud-gpt-image-2':
    'GPT Image 2 von [OpenAI](https://openai.com). Erstellt und bearbeitet Bilder nach einem Prompt.',
  'model_desc.cloud-gemini-3.1-flash-image':
    'Nano Banana 2 von [Google DeepMind](https://deepmind.google). Erstellt und bearbeitet Bilder mit bis zu 4K.',
  'model_desc.cloud-gemini-3-pro-image':
    'Nano Banana Pro von [Google DeepMind](https://deepmind.google). Erstellt und bearbeitet detailreiche Bilder mit bis zu 4K.',
  'model_desc.claude-fable-5':
    'Claude Fable 5 von [Anthropic](https://www.anthropic.com). Entscheidet selbst, wie gründlich es nachdenkt, für die schwersten Probleme. 1M Kontext.',
  'model_desc.claude-opus-4-8':
    'Claude Opus 4.8 von [Anthropic](https://www.anthropic.com). Für anspruchsvolle Analysen und Programmierung. 1M Kontext.',
  'model_desc.claude-sonnet-4-6':
    'Claude Sonnet 4.6 von [Anthropic](https://www.anthropic.com). Klug und schnell zugleich, für die tägliche Arbeit. 1M Kontext.',
  'model_desc.claude-haiku-4-5':
    'Claude Haiku 4.5 von [Anthropic](https://www.anthropic.com). Sehr schnell, ideal für einfache Aufgaben. 200K Kontext.',
  'model_desc.gpt-6-astra':
    'GPT-6 Astra von [OpenAI](https://openai.com). Für schwierige Denkaufgaben und lange, mehrstufige Arbeiten. 1,05M Kontext, 128K Ausgabe.',
  'model_desc.gpt-5.6-sol':
    'GPT-5.6 Sol von [OpenAI](https://openai.com). Für die schwersten Denk-, Programmier- und mehrstufigen Aufgaben. 1M Kontext.',
  'model_desc.gpt-5.6-terra':
    'GPT-5.6 Terra von [OpenAI](https://openai.com). Ausgewogene Qualität für die tägliche Arbeit. 1M Kontext.',
  'model_desc.gpt-5.6-luna':
    'GPT-5.6 Luna von [OpenAI](https://openai.com). Schnell und günstig, für viele kurze Aufgaben. 1M Kontext.',
  'model_desc.gemini-3.1-pro-preview':
    'Gemini 3.1 Pro von [Google DeepMind](https://deepmind.google). Denkt vor dem Antworten nach, für mehrstufige Aufgaben. 1M Kontext.',
  'model_desc.gemini-3.7-flash':
    'Gemini 3.7 Flash von [Google DeepMind](https://deepmind.google). Schnell, denkt nach und versteht Bilder. 1M Kontext.',
  'model_desc.gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite von [Google DeepMind](https://deepmind.google). Das günstigste Gemini-Modell, für viele kurze Aufgaben. 1M Kontext.',
  'model_desc.deepseek-v4-flash':
    'DeepSeek V4 Flash von [DeepSeek](https://www.deepseek.com). Schnell, mit einstellbarem Denkaufwand. 1M Kontext.',
  'model_desc.deepseek-v4-pro':
    'DeepSeek V4 Pro von [DeepSeek](https://www.deepseek.com). Das Spitzenmodell von DeepSeek, mit einstellbarem Denkaufwand. 1M Kontext.',
  'model_desc.grok-4.6':
    'Grok 4.6 von [xAI](https://x.ai). Einstellbarer Denkaufwand, Bildeingabe und Live-Suche. 500K Kontext.',
  'model_desc.grok-4.5':
    'Grok 4.5 von [xAI](https://x.ai). Denkt schnell, mit Bildeingabe und Live-Suche. 500K Kontext.',
  'model_desc.grok-build-0.1':
    'Grok Build 0.1 von [xAI](https://x.ai). Fürs Programmieren gemacht, denkt immer nach. 256K Kontext.',
  'model_desc.grok-imagine-image':
    'Grok Imagine von [xAI](https://x.ai). Erstellt und bearbeitet Bilder nach einem Prompt.',
  'model_desc.gemini-3.1-flash-image':
    'Nano Banana 2 von [Google DeepMind](https://deepmind.google). Erstellt und bearbeitet Bilder mit bis zu 4K.',
  'model_desc.llama-4-maverick': 'Metas offenes Modell für Text und Bilder, mit 17B aktiven Parametern. 128K Kontext.',
  'model_desc.llama-4-scout': 'Metas offenes Modell für sehr lange Dokumente. 10M Kontext.',
  'model_desc.mistral-medium-3-5':
    'Mistral Medium 3.5 von [Mistral AI](https://mistral.ai). Text und Bilder in vielen Sprachen. 256K Kontext.',
  'model_desc.kimi-k3':
    'Kimi K3 von [Moonshot AI](https://www.moonshot.ai). Text und Bilder, denkt immer nach. 1M Kontext.',
  'model_desc.qwen3.8-max':
    'Qwen 3.8 Max von [Alibaba Cloud](https://www.alibabacloud.com). Das Spitzenmodell von Qwen für Text und Bilder. 1M Kontext.',
  'model_desc.qwen3.7-plus':
    'Qwen 3.7 Plus von [Alibaba Cloud](https://www.alibabacloud.com). Versteht Bilder und App-Oberflächen. 1M Kontext.',
  'model_desc.qwen3.7-flash':
    'Qwen 3.7 Flash von [Alibaba Cloud](https://www.alibabacloud.com). Schnell und günstig, für Text und Bilder. 1M Kontext.',
  'model_desc.MiniMax-M3':
    'MiniMax M3 von [MiniMax](https://www.minimax.io). Text und Bilder, denkt immer nach. 1M Kontext.',
  'model_desc.glm-5.3':
    'GLM-5.3 von [Zhipu AI](https://www.zhipuai.cn). Das Spitzenmodell der GLM-Reihe für Text, denkt immer nach. 1M Kontext.',
  'model_desc.glm-5v-turbo':
    'GLM-5V Turbo von [Zhipu AI](https://www.zhipuai.cn). Gemacht, um Bilder zu verstehen. 200K Kontext.',
};
