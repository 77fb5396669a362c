/**
 * Spanish model descriptions, each under the prefix `model_desc.` plus a model id. Ids may contain
 * dots and capitals, as in `gpt-5.6-sol` or `MiniMax-M3`, so a key can't be split at its dots to
 * get the id back, and its case matters. Many models appear twice, with and without `cloud-`, and
 * carry the same text: a change to `cloud-claude-opus-4-8` has to be repeated in
 * `claude-opus-4-8`. Gemini 3.1 Pro pairs `cloud-gemini-3.1-pro` with `gemini-3.1-pro-preview`, so
 * dropping the prefix doesn't always give the other id. Maker names are often Markdown links, and
 * decimals take the Spanish comma, as in 1,05M.
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro':
    'El modelo insignia de ByteDance para razonamiento, código, herramientas y visión. Contexto de 256K.',
  'model_desc.cloud-doubao-seed-2.1-turbo':
    'Un modelo rápido y económico de ByteDance para el día a día. Contexto de 128K.',
  'model_desc.cloud-claude-opus-4-8':
    'Claude Opus 4.8 de [Anthropic](https://www.anthropic.com). Para análisis complejos y código. Contexto de 1M.',
  'model_desc.cloud-claude-sonnet-4-6':
    'Claude Sonnet 4.6 de [Anthropic](https://www.anthropic.com). Equilibra inteligencia y velocidad para el trabajo diario. Contexto de 1M.',
  'model_desc.cloud-claude-haiku-4-5':
    'Claude Haiku 4.5 de [Anthropic](https://www.anthropic.com). Muy rápido, ideal para tareas sencillas. Contexto de 200K.',
  'model_desc.cloud-gpt-6-astra':
    'GPT-6 Astra de [OpenAI](https://openai.com). Para razonamientos exigentes y trabajos largos de varios pasos. Contexto de 1,05M, salida de 128K.',
  'model_desc.cloud-gpt-5.6-sol':
    'GPT-5.6 Sol de [OpenAI](https://openai.com). Para los razonamientos, el código y los trabajos más difíciles. Contexto de 1M.',
  'model_desc.cloud-gpt-5.6-terra':
    'GPT-5.6 Terra de [OpenAI](https://openai.com). Calidad equilibrada para el trabajo diario. Contexto de 1M.',
  'model_desc.cloud-gpt-5.6-luna':
    'GPT-5.6 Luna de [OpenAI](https://openai.com). Rápido y económico, para muchas tareas breves. Contexto de 1M.',
  'model_desc.cloud-gemini-3.1-pro':
    'Gemini 3.1 Pro de [Google DeepMind](https://deepmind.google). Razona antes de responder, para trabajos de varios pasos. Contexto de 1M.',
  'model_desc.cloud-gemini-3.7-flash':
    'Gemini 3.7 Flash de [Google DeepMind](https://deepmind.google). Rápido, con razonamiento y lectura de imágenes. Contexto de 1M.',
  'model_desc.cloud-gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite de [Google DeepMind](https://deepmind.google). El Gemini más económico, para muchas tareas breves. Contexto de 1M.',
  'model_desc.cloud-grok-4.6':
    'Grok 4.6 de [xAI](https://x.ai). Esfuerzo de razonamiento ajustable, lectura de imágenes y búsqueda en vivo. Contexto de 500K.',
  'model_desc.cloud-grok-4.5':
    'Grok 4.5 de [xAI](https://x.ai). Razonamiento rápido con lectura de imágenes y búsqueda en vivo. Contexto de 500K.',
  'model_desc.cloud-deepseek-v4-flash':
    'DeepSeek V4 Flash de [DeepSeek](https://www.deepseek.com). Rápido, con esfuerzo de razonamiento ajustable. Contexto de 1M.',
  'model_desc.cloud-deepseek-v4-pro':
    'DeepSeek V4 Pro de [DeepSeek](https://www.deepseek.com). El modelo insignia de DeepSeek, con esfuerzo de razonamiento ajustable. Contexto de 1M.',
  'model_desc.cloud-grok-imagine-image':
    'Grok Imagine de [xAI](https://x.ai). Crea y edita imágenes a partir de un prompt.',
  'model_desc.cloud-gpt-image-2':
    'GPT Image 2 de [OpenAI](https://openai.com). Crea y edita imágenes a partir de un prompt.',
  'model_desc.cloud-gemini-3.1-flash-image':
    'Nano Banana 2 de [Google DeepMind](https://deepmind.google). Crea y edita imágenes de hasta 4K.',
  'model_desc.cloud-gemini-3-pro-image':
    'Nano Banana Pro de [Google DeepMind](https://deepmind.google). Crea y edita imágenes detalladas de hasta 4K.',
  'model_desc.claude-fable-5':
    'Claude Fable 5 de [Anthropic](https://www.anthropic.com). Decide por sí mismo cuánto pensar, para los problemas más difíciles. Contexto de 1M.',
  'model_desc.claude-opus-4-8':
    'Claude Opus 4.8 de [Anthropic](https://www.anthropic.com). Para análisis complejos y código. Contexto de 1M.',
  'model_desc.claude-sonnet-4-6':
    'Claude Sonnet 4.6 de [Anthropic](https://www.anthropic.com). Equilibra inteligencia y velocidad para el trabajo diario. Contexto de 1M.',
  'model_desc.claude-haiku-4-5':
    'Claude Haiku 4.5 de [Anthropic](https://www.anthropic.com). Muy rápido, ideal para tareas sencillas. Contexto de 200K.',
  'model_desc.gpt-6-astra':
    'GPT-6 Astra de [OpenAI](https://openai.com). Para razonamientos exigentes y trabajos largos de varios pasos. Contexto de 1,05M, salida de 128K.',
  'model_desc.gpt-5.6-sol':
    'GPT-5.6 Sol de [OpenAI](https://openai.com). Para los razonamientos, el código y los trabajos más difíciles. Contexto de 1M.',
  'model_desc.gpt-5.6-terra':
    'GPT-5.6 Terra de [OpenAI](https://openai.com). Calidad equilibrada para el trabajo diario. Contexto de 1M.',
  'model_desc.gpt-5.6-luna':
    'GPT-5.6 Luna de [OpenAI](https://openai.com). Rápido y económico, para muchas tareas breves. Contexto de 1M.',
  'model_desc.gemini-3.1-pro-preview':
    'Gemini 3.1 Pro de [Google DeepMind](https://deepmind.google). Razona antes de responder, para trabajos de varios pasos. Contexto de 1M.',
  'model_desc.gemini-3.7-flash':
    'Gemini 3.7 Flash de [Google DeepMind](https://deepmind.google). Rápido, con razonamiento y lectura de imágenes. Contexto de 1M.',
  'model_desc.gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite de [Google DeepMind](https://deepmind.google). El Gemini más económico, para muchas tareas breves. Contexto de 1M.',
  'model_desc.deepseek-v4-flash':
    'DeepSeek V4 Flash de [DeepSeek](https://www.deepseek.com). Rápido, con esfuerzo de razonamiento ajustable. Contexto de 1M.',
  'model_desc.deepseek-v4-pro':
    'DeepSeek V4 Pro de [DeepSeek](https://www.deepseek.com). El modelo insignia de DeepSeek, con esfuerzo de razonamiento ajustable. Contexto de 1M.',
  'model_desc.grok-4.6':
    'Grok 4.6 de [xAI](https://x.ai). Esfuerzo de razonamiento ajustable, lectura de imágenes y búsqueda en vivo. Contexto de 500K.',
  'model_desc.grok-4.5':
    'Grok 4.5 de [xAI](https://x.ai). Razonamiento rápido con lectura de imágenes y búsqueda en vivo. Contexto de 500K.',
  'model_desc.grok-build-0.1':
    'Grok Build 0.1 de [xAI](https://x.ai). Hecho para programar, siempre razona. Contexto de 256K.',
  'model_desc.grok-imagine-image': 'Grok Imagine de [xAI](https://x.ai). Crea y edita imágenes a partir de un prompt.',
  'model_desc.gemini-3.1-flash-image':
    'Nano Banana 2 de [Google DeepMind](https://deepmind.google). Crea y edita imágenes de hasta 4K.',
  'model_desc.llama-4-maverick':
    'El modelo abierto de Meta para texto e imágenes, con 17B de parámetros activos. Contexto de 128K.',
  'model_desc.llama-4-scout': 'El modelo abierto de Meta para documentos muy largos. Contexto de 10M.',
  'model_desc.mistral-medium-3-5':
    'Mistral Medium 3.5 de [Mistral AI](https://mistral.ai). Texto e imágenes en muchos idiomas. Contexto de 256K.',
  'model_desc.kimi-k3':
    'Kimi K3 de [Moonshot AI](https://www.moonshot.ai). Texto e imágenes, siempre razona. Contexto de 1M.',
  'model_desc.qwen3.8-max':
    'Qwen 3.8 Max de [Alibaba Cloud](https://www.alibabacloud.com). El modelo insignia de Qwen para texto e imágenes. Contexto de 1M.',
  'model_desc.qwen3.7-plus':
    'Qwen 3.7 Plus de [Alibaba Cloud](https://www.alibabacloud.com). Entiende imágenes y pantallas de aplicaciones. Contexto de 1M.',
  'model_desc.qwen3.7-flash':
    'Qwen 3.7 Flash de [Alibaba Cloud](https://www.alibabacloud.com). Rápido y económico, para texto e imágenes. Contexto de 1M.',
  'model_desc.MiniMax-M3':
    'MiniMax M3 de [MiniMax](https://www.minimax.io). Texto e imágenes, siempre razona. Contexto de 1M.',
  'model_desc.glm-5.3':
    'GLM-5.3 de [Zhipu AI](https://www.zhipuai.cn). El modelo insignia de GLM para texto, siempre razona. Contexto de 1M.',
  'model_desc.glm-5v-turbo':
    'GLM-5V Turbo de [Zhipu AI](https://www.zhipuai.cn). Hecho para entender imágenes. Contexto de 200K.',
};
