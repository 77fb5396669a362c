/**
 * Gives each model identifier a short French description, in most cases its maker, its strengths
 * and its context size. Many models are listed twice, under a key with the "cloud-" prefix and one
 * without, so a change to the wording or a limit has to be made in both entries. The rest of the
 * key must match the identifier exactly, including dots and capitals, as in "MiniMax-M3";
 * splitting a key on dots would break "gpt-5.6-sol". Maker names are Markdown links, so showing
 * the text as plain characters would expose the brackets. French elision depends on the maker's
 * name: "d’" before a vowel sound, otherwise "de".
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro':
    'Le modèle phare de ByteDance pour le raisonnement, le code, les outils et la vision. Contexte 256K.',
  'model_desc.cloud-doubao-seed-2.1-turbo':
    'Un modèle rapide et économique de ByteDance pour le quotidien. Contexte 128K.',
  'model_desc.cloud-claude-opus-4-8':
    'Claude Opus 4.8 d’[Anthropic](https://www.anthropic.com). Pour les analyses complexes et le code. Contexte 1M.',
  'model_desc.cloud-claude-sonnet-4-6':
    'Claude Sonnet 4.6 d’[Anthropic](https://www.anthropic.com). Allie intelligence et vitesse pour le travail quotidien. Contexte 1M.',
  'model_desc.cloud-claude-haiku-4-5':
    'Claude Haiku 4.5 d’[Anthropic](https://www.anthropic.com). Très rapide, idéal pour les tâches simples. Contexte 200K.',
  'model_desc.cloud-gpt-6-astra':
    'GPT-6 Astra d’[OpenAI](https://openai.com). Pour les raisonnements exigeants et les longs travaux en plusieurs étapes. Contexte 1,05M, sortie 128K.',
  'model_desc.cloud-gpt-5.6-sol':
    'GPT-5.6 Sol d’[OpenAI](https://openai.com). Pour les raisonnements, le code et les travaux les plus difficiles. Contexte 1M.',
  'model_desc.cloud-gpt-5.6-terra':
    'GPT-5.6 Terra d’[OpenAI](https://openai.com). Une qualité équilibrée pour le travail quotidien. Contexte 1M.',
  'model_desc.cloud-gpt-5.6-luna':
    'GPT-5.6 Luna d’[OpenAI](https://openai.com). Rapide et économique, pour de nombreuses petites tâches. Contexte 1M.',
  'model_desc.cloud-gemini-3.1-pro':
    'Gemini 3.1 Pro de [Google DeepMind](https://deepmind.google). Réfléchit d’abord, pour les travaux en plusieurs étapes. Contexte 1M.',
  'model_desc.cloud-gemini-3.7-flash':
    'Gemini 3.7 Flash de [Google DeepMind](https://deepmind.google). Rapide, avec réflexion et lecture d’images. Contexte 1M.',
  'model_desc.cloud-gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite de [Google DeepMind](https://deepmind.google). Le Gemini le plus économique, pour de nombreuses petites tâches. Contexte 1M.',
  'model_desc.cloud-grok-4.6':
    'Grok 4.6 de [xAI](https://x.ai). Effort de réflexion réglable, lecture d’images et recherche en direct. Contexte 500K.',
  'model_desc.cloud-grok-4.5':
    'Grok 4.5 de [xAI](https://x.ai). Réflexion rapide, lecture d’images et recherche en direct. Contexte 500K.',
  'model_desc.cloud-deepseek-v4-flash':
    'DeepSeek V4 Flash de [DeepSeek](https://www.deepseek.com). Rapide, avec un effort de réflexion réglable. Contexte 1M.',
  'model_desc.cloud-deepseek-v4-pro':
    'DeepSeek V4 Pro de [DeepSeek](https://www.deepseek.com). Le modèle phare de DeepSeek, avec un effort de réflexion réglable. Contexte 1M.',
  'model_desc.cloud-grok-imagine-image':
    'Grok Imagine de [xAI](https://x.ai). Crée et modifie des images à partir d’un prompt.',
  'model_desc.cloud-gpt-image-2':
    'GPT Image 2 d’[OpenAI](https://openai.com). Crée et modifie des images à partir d’un prompt.',
  'model_desc.cloud-gemini-3.1-flash-image':
    'Nano Banana 2 de [Google DeepMind](https://deepmind.google). Crée et modifie des images jusqu’en 4K.',
  'model_desc.cloud-gemini-3-pro-image':
    'Nano Banana Pro de [Google DeepMind](https://deepmind.google). Crée et modifie des images détaillées jusqu’en 4K.',
  'model_desc.claude-fable-5':
    'Claude Fable 5 d’[Anthropic](https://www.anthropic.com). Décide lui-même de la profondeur de sa réflexion, pour les problèmes les plus difficiles. Contexte 1M.',
  'model_desc.claude-opus-4-8':
    'Claude Opus 4.8 d’[Anthropic](https://www.anthropic.com). Pour les analyses complexes et le code. Contexte 1M.',
  'model_desc.claude-sonnet-4-6':
    'Claude Sonnet 4.6 d’[Anthropic](https://www.anthropic.com). Allie intelligence et vitesse pour le travail quotidien. Contexte 1M.',
  'model_desc.claude-haiku-4-5':
    'Claude Haiku 4.5 d’[Anthropic](https://www.anthropic.com). Très rapide, idéal pour les tâches simples. Contexte 200K.',
  'model_desc.gpt-6-astra':
    'GPT-6 Astra d’[OpenAI](https://openai.com). Pour les raisonnements exigeants et les longs travaux en plusieurs étapes. Contexte 1,05M, sortie 128K.',
  'model_desc.gpt-5.6-sol':
    'GPT-5.6 Sol d’[OpenAI](https://openai.com). Pour les raisonnements, le code et les travaux les plus difficiles. Contexte 1M.',
  'model_desc.gpt-5.6-terra':
    'GPT-5.6 Terra d’[OpenAI](https://openai.com). Une qualité équilibrée pour le travail quotidien. Contexte 1M.',
  'model_desc.gpt-5.6-luna':
    'GPT-5.6 Luna d’[OpenAI](https://openai.com). Rapide et économique, pour de nombreuses petites tâches. Contexte 1M.',
  'model_desc.gemini-3.1-pro-preview':
    'Gemini 3.1 Pro de [Google DeepMind](https://deepmind.google). Réfléchit d’abord, pour les travaux en plusieurs étapes. Contexte 1M.',
  'model_desc.gemini-3.7-flash':
    'Gemini 3.7 Flash de [Google DeepMind](https://deepmind.google). Rapide, avec réflexion et lecture d’images. Contexte 1M.',
  'model_desc.gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite de [Google DeepMind](https://deepmind.google). Le Gemini le plus économique, pour de nombreuses petites tâches. Contexte 1M.',
  'model_desc.deepseek-v4-flash':
    'DeepSeek V4 Flash de [DeepSeek](https://www.deepseek.com). Rapide, avec un effort de réflexion réglable. Contexte 1M.',
  'model_desc.deepseek-v4-pro':
    'DeepSeek V4 Pro de [DeepSeek](https://www.deepseek.com). Le modèle phare de DeepSeek, avec un effort de réflexion réglable. Contexte 1M.',
  'model_desc.grok-4.6':
    'Grok 4.6 de [xAI](https://x.ai). Effort de réflexion réglable, lecture d’images et recherche en direct. Contexte 500K.',
  'model_desc.grok-4.5':
    'Grok 4.5 de [xAI](https://x.ai). Réflexion rapide, lecture d’images et recherche en direct. Contexte 500K.',
  'model_desc.grok-build-0.1':
    'Grok Build 0.1 de [xAI](https://x.ai). Conçu pour le code, réfléchit toujours. Contexte 256K.',
  'model_desc.grok-imagine-image':
    'Grok Imagine de [xAI](https://x.ai). Crée et modifie des images à partir d’un prompt.',
  'model_desc.gemini-3.1-flash-image':
    'Nano Banana 2 de [Google DeepMind](https://deepmind.google). Crée et modifie des images jusqu’en 4K.',
  'model_desc.llama-4-maverick':
    'Le modèle ouvert de Meta pour le texte et les images, avec 17B de paramètres actifs. Contexte 128K.',
  'model_desc.llama-4-scout': 'Le modèle ouvert de Meta pour les documents très longs. Contexte 10M.',
  'model_desc.mistral-medium-3-5':
    'Mistral Medium 3.5 de [Mistral AI](https://mistral.ai). Texte et images dans de nombreuses langues. Contexte 256K.',
  'model_desc.kimi-k3':
    'Kimi K3 de [Moonshot AI](https://www.moonshot.ai). Texte et images, réfléchit toujours. Contexte 1M.',
  'model_desc.qwen3.8-max':
    'Qwen 3.8 Max d’[Alibaba Cloud](https://www.alibabacloud.com). Le modèle phare de Qwen pour le texte et les images. Contexte 1M.',
  'model_desc.qwen3.7-plus':
    'Qwen 3.7 Plus d’[Alibaba Cloud](https://www.alibabacloud.com). Comprend les images et les écrans d’applications. Contexte 1M.',
  'model_desc.qwen3.7-flash':
    'Qwen 3.7 Flash d’[Alibaba Cloud](https://www.alibabacloud.com). Rapide et économique, pour le texte et les images. Contexte 1M.',
  'model_desc.MiniMax-M3':
    'MiniMax M3 de [MiniMax](https://www.minimax.io). Texte et images, réfléchit toujours. Contexte 1M.',
  'model_desc.glm-5.3':
    'GLM-5.3 de [Zhipu AI](https://www.zhipuai.cn). Le modèle phare de GLM pour le texte, réfléchit toujours. Contexte 1M.',
  'model_desc.glm-5v-turbo':
    'GLM-5V Turbo de [Zhipu AI](https://www.zhipuai.cn). Conçu pour comprendre les images. Contexte 200K.',
};
