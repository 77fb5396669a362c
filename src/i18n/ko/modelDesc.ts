/**
 * Korean one-line descriptions of AI models, keyed by model id after the "model_desc." prefix.
 * Dots inside an id, as in gpt-5.6-sol, belong to the id and are not further key levels. Many
 * models appear twice, with and without "cloud-", under the same text, so an edit to one usually
 * needs the same edit to its twin. Maker names are often Markdown links, which a plain text
 * display would show as raw brackets. Sizes mostly count in units of 만, ten thousand: 100만 is
 * 1,000,000 and 12.8만 is 128,000. Image generation entries give no context size.
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro': '추론, 코딩, 도구, 이미지 인식에 강한 ByteDance의 대표 모델. 컨텍스트 256K.',
  'model_desc.cloud-doubao-seed-2.1-turbo': '일상 작업을 위한 빠르고 경제적인 ByteDance 모델. 컨텍스트 128K.',
  'model_desc.cloud-claude-opus-4-8':
    '[Anthropic](https://www.anthropic.com)의 Claude Opus 4.8. 복잡한 분석과 코딩용. 컨텍스트 100만.',
  'model_desc.cloud-claude-sonnet-4-6':
    '[Anthropic](https://www.anthropic.com)의 Claude Sonnet 4.6. 일상 업무에 맞춘 지능과 속도의 균형. 컨텍스트 100만.',
  'model_desc.cloud-claude-haiku-4-5':
    '[Anthropic](https://www.anthropic.com)의 Claude Haiku 4.5. 매우 빠르고 간단한 작업에 적합. 컨텍스트 20만.',
  'model_desc.cloud-gpt-6-astra':
    '[OpenAI](https://openai.com)의 GPT-6 Astra. 까다로운 추론과 긴 다단계 작업용. 컨텍스트 105만, 출력 12.8만.',
  'model_desc.cloud-gpt-5.6-sol':
    '[OpenAI](https://openai.com)의 GPT-5.6 Sol. 가장 어려운 추론, 코딩, 다단계 작업용. 컨텍스트 100만.',
  'model_desc.cloud-gpt-5.6-terra':
    '[OpenAI](https://openai.com)의 GPT-5.6 Terra. 일상 업무에 맞춘 균형 잡힌 품질. 컨텍스트 100만.',
  'model_desc.cloud-gpt-5.6-luna':
    '[OpenAI](https://openai.com)의 GPT-5.6 Luna. 빠르고 경제적이며 짧은 작업이 많을 때 적합. 컨텍스트 100만.',
  'model_desc.cloud-gemini-3.1-pro':
    '[Google DeepMind](https://deepmind.google)의 Gemini 3.1 Pro. 먼저 추론하며 다단계 작업에 적합. 컨텍스트 100만.',
  'model_desc.cloud-gemini-3.7-flash':
    '[Google DeepMind](https://deepmind.google)의 Gemini 3.7 Flash. 빠르며 추론과 이미지 입력 지원. 컨텍스트 100만.',
  'model_desc.cloud-gemini-3.5-flash-lite':
    '[Google DeepMind](https://deepmind.google)의 Gemini 3.5 Flash-Lite. 가장 경제적인 Gemini로 짧은 작업이 많을 때 적합. 컨텍스트 100만.',
  'model_desc.cloud-grok-4.6':
    '[xAI](https://x.ai)의 Grok 4.6. 추론 강도 조절, 이미지 입력, 실시간 검색 지원. 컨텍스트 50만.',
  'model_desc.cloud-grok-4.5':
    '[xAI](https://x.ai)의 Grok 4.5. 빠른 추론, 이미지 입력, 실시간 검색 지원. 컨텍스트 50만.',
  'model_desc.cloud-deepseek-v4-flash':
    '[DeepSeek](https://www.deepseek.com)의 DeepSeek V4 Flash. 빠르며 추론 강도 조절 가능. 컨텍스트 100만.',
  'model_desc.cloud-deepseek-v4-pro':
    '[DeepSeek](https://www.deepseek.com)의 DeepSeek V4 Pro. DeepSeek의 대표 모델로 추론 강도 조절 가능. 컨텍스트 100만.',
  'model_desc.cloud-grok-imagine-image': '[xAI](https://x.ai)의 Grok Imagine. 프롬프트로 이미지 생성 및 편집.',
  'model_desc.cloud-gpt-image-2': '[OpenAI](https://openai.com)의 GPT Image 2. 프롬프트로 이미지 생성 및 편집.',
  'model_desc.cloud-gemini-3.1-flash-image':
    '[Google DeepMind](https://deepmind.google)의 Nano Banana 2. 최대 4K 이미지 생성 및 편집.',
  'model_desc.cloud-gemini-3-pro-image':
    '[Google DeepMind](https://deepmind.google)의 Nano Banana Pro. 최대 4K의 정교한 이미지 생성 및 편집.',
  'model_desc.claude-fable-5':
    '[Anthropic](https://www.anthropic.com)의 Claude Fable 5. 얼마나 깊이 생각할지 스스로 정하며 가장 어려운 문제에 적합. 컨텍스트 100만.',
  'model_desc.claude-opus-4-8':
    '[Anthropic](https://www.anthropic.com)의 Claude Opus 4.8. 복잡한 분석과 코딩용. 컨텍스트 100만.',
  'model_desc.claude-sonnet-4-6':
    '[Anthropic](https://www.anthropic.com)의 Claude Sonnet 4.6. 일상 업무에 맞춘 지능과 속도의 균형. 컨텍스트 100만.',
  'model_desc.claude-haiku-4-5':
    '[Anthropic](https://www.anthropic.com)의 Claude Haiku 4.5. 매우 빠르고 간단한 작업에 적합. 컨텍스트 20만.',
  'model_desc.gpt-6-astra':
    '[OpenAI](https://openai.com)의 GPT-6 Astra. 까다로운 추론과 긴 다단계 작업용. 컨텍스트 105만, 출력 12.8만.',
  'model_desc.gpt-5.6-sol':
    '[OpenAI](https://openai.com)의 GPT-5.6 Sol. 가장 어려운 추론, 코딩, 다단계 작업용. 컨텍스트 100만.',
  'model_desc.gpt-5.6-terra':
    '[OpenAI](https://openai.com)의 GPT-5.6 Terra. 일상 업무에 맞춘 균형 잡힌 품질. 컨텍스트 100만.',
  'model_desc.gpt-5.6-luna':
    '[OpenAI](https://openai.com)의 GPT-5.6 Luna. 빠르고 경제적이며 짧은 작업이 많을 때 적합. 컨텍스트 100만.',
  'model_desc.gemini-3.1-pro-preview':
    '[Google DeepMind](https://deepmind.google)의 Gemini 3.1 Pro. 먼저 추론하며 다단계 작업에 적합. 컨텍스트 100만.',
  'model_desc.gemini-3.7-flash':
    '[Google DeepMind](https://deepmind.google)의 Gemini 3.7 Flash. 빠르며 추론과 이미지 입력 지원. 컨텍스트 100만.',
  'model_desc.gemini-3.5-flash-lite':
    '[Google DeepMind](https://deepmind.google)의 Gemini 3.5 Flash-Lite. 가장 경제적인 Gemini로 짧은 작업이 많을 때 적합. 컨텍스트 100만.',
  'model_desc.deepseek-v4-flash':
    '[DeepSeek](https://www.deepseek.com)의 DeepSeek V4 Flash. 빠르며 추론 강도 조절 가능. 컨텍스트 100만.',
  'model_desc.deepseek-v4-pro':
    '[DeepSeek](https://www.deepseek.com)의 DeepSeek V4 Pro. DeepSeek의 대표 모델로 추론 강도 조절 가능. 컨텍스트 100만.',
  'model_desc.grok-4.6':
    '[xAI](https://x.ai)의 Grok 4.6. 추론 강도 조절, 이미지 입력, 실시간 검색 지원. 컨텍스트 50만.',
  'model_desc.grok-4.5': '[xAI](https://x.ai)의 Grok 4.5. 빠른 추론, 이미지 입력, 실시간 검색 지원. 컨텍스트 50만.',
  'model_desc.grok-build-0.1': '[xAI](https://x.ai)의 Grok Build 0.1. 코딩 전용으로 항상 추론. 컨텍스트 25.6만.',
  'model_desc.grok-imagine-image': '[xAI](https://x.ai)의 Grok Imagine. 프롬프트로 이미지 생성 및 편집.',
  'model_desc.gemini-3.1-flash-image':
    '[Google DeepMind](https://deepmind.google)의 Nano Banana 2. 최대 4K 이미지 생성 및 편집.',
  'model_desc.llama-4-maverick':
    '텍스트와 이미지를 지원하는 Meta의 오픈 웨이트 모델, 활성 매개변수 170억 개. 컨텍스트 12.8만.',
  'model_desc.llama-4-scout': '매우 긴 문서를 위한 Meta의 오픈 웨이트 모델. 컨텍스트 1000만.',
  'model_desc.mistral-medium-3-5':
    '[Mistral AI](https://mistral.ai)의 Mistral Medium 3.5. 여러 언어의 텍스트와 이미지 지원. 컨텍스트 25.6만.',
  'model_desc.kimi-k3':
    '[Moonshot AI](https://www.moonshot.ai)의 Kimi K3. 텍스트와 이미지 지원, 항상 추론. 컨텍스트 100만.',
  'model_desc.qwen3.8-max':
    '[Alibaba Cloud](https://www.alibabacloud.com)의 Qwen 3.8 Max. 텍스트와 이미지를 지원하는 Qwen의 대표 모델. 컨텍스트 100만.',
  'model_desc.qwen3.7-plus':
    '[Alibaba Cloud](https://www.alibabacloud.com)의 Qwen 3.7 Plus. 이미지와 앱 화면 이해. 컨텍스트 100만.',
  'model_desc.qwen3.7-flash':
    '[Alibaba Cloud](https://www.alibabacloud.com)의 Qwen 3.7 Flash. 빠르고 경제적이며 텍스트와 이미지 지원. 컨텍스트 100만.',
  'model_desc.MiniMax-M3':
    '[MiniMax](https://www.minimax.io)의 MiniMax M3. 텍스트와 이미지 지원, 항상 추론. 컨텍스트 100만.',
  'model_desc.glm-5.3':
    '[Zhipu AI](https://www.zhipuai.cn)의 GLM-5.3. GLM의 대표 텍스트 모델, 항상 추론. 컨텍스트 100만.',
  'model_desc.glm-5v-turbo': '[Zhipu AI](https://www.zhipuai.cn)의 GLM-5V Turbo. 이미지 이해에 특화. 컨텍스트 20만.',
};
