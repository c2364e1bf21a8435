import type { CapabilityCode } from './capabilityRecords'

export interface Analysis {
  code: CapabilityCode
  title: string
  /** Where it runs. */
  page: string
  /** What the member gives it. */
  asks: 'photo' | 'video' | 'sound' | 'answers' | 'description'
  /** The operations after "start" in their order, each with the stage at which it is due. */
  steps: [stage: string, operation: string][]
  /** What the server calls it among the analyses on offer. */
  provider: string
  /** Whether it is on offer while the server doesn't tell. */
  open: boolean
}

const pageOf = (name: string) => `/addon/pet_ai/pages/${name}/index`

const ofPhoto = (code: CapabilityCode, title: string, page = 'sign-recognition'): Analysis => ({
  code, title, page: pageOf(page), asks: 'photo', provider: code, open: true,
  steps: [['START_COMPLETED', 'summary'], ['SUMMARY_COMPLETED', 'report']],
})

/** All that the assistant can look into. */
export const analyses: Analysis[] = [
  ofPhoto('eye', '眼睛'),
  ofPhoto('ear', '耳道'),
  ofPhoto('skin', '皮肤'),
  ofPhoto('oral', '口腔'),
  ofPhoto('vomit', '呕吐物'),
  ofPhoto('excrement', '排泄物'),
  ofPhoto('breed', '品种识别', 'media-analysis'),
  ofPhoto('image_emotion', '情绪识别', 'media-analysis'),
  { code: 'sound_emotion', title: '叫声识别', page: pageOf('media-analysis'), asks: 'sound', provider: 'sound_emotion', open: true, steps: [['START_COMPLETED', 'analysis']] },
  { code: 'video', title: '行为识别', page: pageOf('media-analysis'), asks: 'video', provider: 'video', open: true, steps: [] },
  {
    code: 'health_assessment', title: '健康测评', page: pageOf('health-assessment'), asks: 'answers', provider: 'health_assessment', open: true,
    steps: [['START_COMPLETED', 'questions'], ['QUESTIONS_COMPLETED', 'answer'], ['ANSWER_COMPLETED', 'report']],
  },
  {
    code: 'consultation', title: '智能问诊', page: pageOf('consultation'), asks: 'description', provider: 'qyg.smart_consultation', open: false,
    steps: [['START_COMPLETED', 'question'], ['QUESTION_COMPLETED', 'report']],
  },
]

export const analysisOf = (code: CapabilityCode): Analysis => analyses.find(analysis => analysis.code === code)!

/** How the AI cards call it. */
export const cardCodeOf = (code: CapabilityCode) => (code === 'health_assessment' ? 'health_check' : code)

/** The analyses that run on one page. */
export const codesAt = (name: string): CapabilityCode[] => analyses.filter(({ page }) => page === pageOf(name)).map(({ code }) => code)
