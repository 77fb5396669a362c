/**
 * Russian model descriptions, keyed by 'model_desc.' plus a model id. Many models appear twice,
 * with and without the 'cloud-' prefix, and such pairs carry the same text, so an edit to one
 * usually belongs in the other as well. Ids are not uniform: they can contain dots and capitals,
 * so a key cannot be split at every dot, and one pair also differs by a '-preview' ending. Most
 * texts hold a Markdown link to the maker, so they need a view that renders Markdown. Decimals
 * follow Russian usage, as in 1,05M.
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro':
    'Флагман ByteDance для рассуждений, кода, инструментов и изображений. Контекст 256K.',
  'model_desc.cloud-doubao-seed-2.1-turbo': 'Быстрая и экономичная модель ByteDance на каждый день. Контекст 128K.',
  'model_desc.cloud-claude-opus-4-8':
    'Claude Opus 4.8 от [Anthropic](https://www.anthropic.com). Для сложного анализа и программирования. Контекст 1M.',
  'model_desc.cloud-claude-sonnet-4-6':
    'Claude Sonnet 4.6 от [Anthropic](https://www.anthropic.com). Ум и скорость в равновесии, для повседневной работы. Контекст 1M.',
  'model_desc.cloud-claude-haiku-4-5':
    'Claude Haiku 4.5 от [Anthropic](https://www.anthropic.com). Очень быстрая, лучше всего для простых задач. Контекст 200K.',
  'model_desc.cloud-gpt-6-astra':
    'GPT-6 Astra от [OpenAI](https://openai.com). Для трудных рассуждений и долгой многошаговой работы. Контекст 1,05M, ответ до 128K.',
  'model_desc.cloud-gpt-5.6-sol':
    'GPT-5.6 Sol от [OpenAI](https://openai.com). Для самых трудных рассуждений, кода и многошаговых задач. Контекст 1M.',
  'model_desc.cloud-gpt-5.6-terra':
    'GPT-5.6 Terra от [OpenAI](https://openai.com). Ровное качество для повседневной работы. Контекст 1M.',
  'model_desc.cloud-gpt-5.6-luna':
    'GPT-5.6 Luna от [OpenAI](https://openai.com). Быстрая и экономичная, для множества коротких задач. Контекст 1M.',
  'model_desc.cloud-gemini-3.1-pro':
    'Gemini 3.1 Pro от [Google DeepMind](https://deepmind.google). Сначала размышляет, для многошаговых задач. Контекст 1M.',
  'model_desc.cloud-gemini-3.7-flash':
    'Gemini 3.7 Flash от [Google DeepMind](https://deepmind.google). Быстрая, размышляет и понимает изображения. Контекст 1M.',
  'model_desc.cloud-gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite от [Google DeepMind](https://deepmind.google). Самая экономичная Gemini, для множества коротких задач. Контекст 1M.',
  'model_desc.cloud-grok-4.6':
    'Grok 4.6 от [xAI](https://x.ai). Настраиваемая глубина размышления, изображения и поиск в реальном времени. Контекст 500K.',
  'model_desc.cloud-grok-4.5':
    'Grok 4.5 от [xAI](https://x.ai). Быстро рассуждает, понимает изображения, ищет в реальном времени. Контекст 500K.',
  'model_desc.cloud-deepseek-v4-flash':
    'DeepSeek V4 Flash от [DeepSeek](https://www.deepseek.com). Быстрая, с настраиваемой глубиной размышления. Контекст 1M.',
  'model_desc.cloud-deepseek-v4-pro':
    'DeepSeek V4 Pro от [DeepSeek](https://www.deepseek.com). Флагман DeepSeek с настраиваемой глубиной размышления. Контекст 1M.',
  'model_desc.cloud-grok-imagine-image':
    'Grok Imagine от [xAI](https://x.ai). Создаёт и меняет изображения по промпту.',
  'model_desc.cloud-gpt-image-2':
    'GPT Image 2 от [OpenAI](https://openai.com). Создаёт и меняет изображения по промпту.',
  'model_desc.cloud-gemini-3.1-flash-image':
    'Nano Banana 2 от [Google DeepMind](https://deepmind.google). Создаёт и меняет изображения до 4K.',
  'model_desc.cloud-gemini-3-pro-image':
    'Nano Banana Pro от [Google DeepMind](https://deepmind.google). Создаёт и меняет детальные изображения до 4K.',
  'model_desc.claude-fable-5':
    'Claude Fable 5 от [Anthropic](https://www.anthropic.com). Сама решает, насколько глубоко размышлять, для самых трудных задач. Контекст 1M.',
  'model_desc.claude-opus-4-8':
    'Claude Opus 4.8 от [Anthropic](https://www.anthropic.com). Для сложного анализа и программирования. Контекст 1M.',
  'model_desc.claude-sonnet-4-6':
    'Claude Sonnet 4.6 от [Anthropic](https://www.anthropic.com). Ум и скорость в равновесии, для повседневной работы. Контекст 1M.',
  'model_desc.claude-haiku-4-5':
    'Claude Haiku 4.5 от [Anthropic](https://www.anthropic.com). Очень быстрая, лучше всего для простых задач. Контекст 200K.',
  'model_desc.gpt-6-astra':
    'GPT-6 Astra от [OpenAI](https://openai.com). Для трудных рассуждений и долгой многошаговой работы. Контекст 1,05M, ответ до 128K.',
  'model_desc.gpt-5.6-sol':
    'GPT-5.6 Sol от [OpenAI](https://openai.com). Для самых трудных рассуждений, кода и многошаговых задач. Контекст 1M.',
  'model_desc.gpt-5.6-terra':
    'GPT-5.6 Terra от [OpenAI](https://openai.com). Ровное качество для повседневной работы. Контекст 1M.',
  'model_desc.gpt-5.6-luna':
    'GPT-5.6 Luna от [OpenAI](https://openai.com). Быстрая и экономичная, для множества коротких задач. Контекст 1M.',
  'model_desc.gemini-3.1-pro-preview':
    'Gemini 3.1 Pro от [Google DeepMind](https://deepmind.google). Сначала размышляет, для многошаговых задач. Контекст 1M.',
  'model_desc.gemini-3.7-flash':
    'Gemini 3.7 Flash от [Google DeepMind](https://deepmind.google). Быстрая, размышляет и понимает изображения. Контекст 1M.',
  'model_desc.gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite от [Google DeepMind](https://deepmind.google). Самая экономичная Gemini, для множества коротких задач. Контекст 1M.',
  'model_desc.deepseek-v4-flash':
    'DeepSeek V4 Flash от [DeepSeek](https://www.deepseek.com). Быстрая, с настраиваемой глубиной размышления. Контекст 1M.',
  'model_desc.deepseek-v4-pro':
    'DeepSeek V4 Pro от [DeepSeek](https://www.deepseek.com). Флагман DeepSeek с настраиваемой глубиной размышления. Контекст 1M.',
  'model_desc.grok-4.6':
    'Grok 4.6 от [xAI](https://x.ai). Настраиваемая глубина размышления, изображения и поиск в реальном времени. Контекст 500K.',
  'model_desc.grok-4.5':
    'Grok 4.5 от [xAI](https://x.ai). Быстро рассуждает, понимает изображения, ищет в реальном времени. Контекст 500K.',
  'model_desc.grok-build-0.1':
    'Grok Build 0.1 от [xAI](https://x.ai). Создана для программирования, всегда размышляет. Контекст 256K.',
  'model_desc.grok-imagine-image': 'Grok Imagine от [xAI](https://x.ai). Создаёт и меняет изображения по промпту.',
  'model_desc.gemini-3.1-flash-image':
    'Nano Banana 2 от [Google DeepMind](https://deepmind.google). Создаёт и меняет изображения до 4K.',
  'model_desc.llama-4-maverick':
    'Открытая модель Meta для текста и изображений, 17B активных параметров. Контекст 128K.',
  'model_desc.llama-4-scout': 'Открытая модель Meta для очень длинных документов. Контекст 10M.',
  'model_desc.mistral-medium-3-5':
    'Mistral Medium 3.5 от [Mistral AI](https://mistral.ai). Текст и изображения на многих языках. Контекст 256K.',
  'model_desc.kimi-k3':
    'Kimi K3 от [Moonshot AI](https://www.moonshot.ai). Текст и изображения, всегда размышляет. Контекст 1M.',
  'model_desc.qwen3.8-max':
    'Qwen 3.8 Max от [Alibaba Cloud](https://www.alibabacloud.com). Флагман Qwen для текста и изображений. Контекст 1M.',
  'model_desc.qwen3.7-plus':
    'Qwen 3.7 Plus от [Alibaba Cloud](https://www.alibabacloud.com). Понимает изображения и экраны приложений. Контекст 1M.',
  'model_desc.qwen3.7-flash':
    'Qwen 3.7 Flash от [Alibaba Cloud](https://www.alibabacloud.com). Быстрая и экономичная, для текста и изображений. Контекст 1M.',
  'model_desc.MiniMax-M3':
    'MiniMax M3 от [MiniMax](https://www.minimax.io). Текст и изображения, всегда размышляет. Контекст 1M.',
  'model_desc.glm-5.3':
    'GLM-5.3 от [Zhipu AI](https://www.zhipuai.cn). Флагман GLM для текста, всегда размышляет. Контекст 1M.',
  'model_desc.glm-5v-turbo':
    'GLM-5V Turbo от [Zhipu AI](https://www.zhipuai.cn). Создана, чтобы понимать изображения. Контекст 200K.',
};
