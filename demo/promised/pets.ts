/*
 * Maps request paths for pets, their conversations, memories, reminders and health records to the
 * fields the answers hold. Lists here mostly name the fields of a row directly, without the data
 * wrapper the shop tables use.
 */
import type { PromisedTable } from '../plain'

/**
 * The pet list and the single pet promise the same fields.
 */
const pet = `
  id name species breed_code breed_display_name breed_id breed_status birth_date birth_date_precision
  age_estimate_value age_estimate_unit age_source age_text gender neutered_status avatar_url weight_kg is_default create_time update_time`
/**
 * Brings its own braces, so it can follow other fields: inside list for stored messages, at top
 * level for a fresh reply.
 */
const sources = 'sources { title url }'
/**
 * Used bare by the medical-records entry and inside medical_records in the archive, which keeps a
 * record the same in both.
 */
const medicalRecord = 'id pet_id title image_paths state recorded_at progress error_text'

/**
 * The same path can appear once for each method with different fields, as GET and PUT do for a
 * single pet.
 */
export default {
  'pet/pet/list': pet,
  'GET pet/pet/*': pet,
  'PUT pet/pet/*': '',
  'POST pet/pet': 'id',
  'pet/breeds': 'breed_code name_zh species_code pinyin_initial is_hot dict_id dict_type',

  'POST pet/ai/conversation': 'id',
  'pet/ai/conversation/list': 'conversation_id pet_id title last_active_at message_count',
  'pet/ai/conversation/*/messages': `list { id role content state safety_level needs_offline_vet disclaimer ${sources} } next_cursor`,
  'pet/ai/conversation/*/message': `id reply error safety_level needs_offline_vet scene disclaimer ${sources}`,
  'pet/ai/request/*': 'request_id status answer error_code',

  'pet/timeline/list': 'id event_type title description event_date status source_type',
  'pet/memory/candidate/list': 'id candidate_type content risk_level create_time',
  'pet/memory/trusted/list': 'id memory_type content source_type confirmed_at',
  'pet/reminder/list': 'id reminder_type title scheduled_at status is_completed',

  'pet/health/archive': `
    pet_id availability unavailable_reason updated_at medical_records { ${medicalRecord} }
    life_stage { stage label detail source }
    body_condition { state score scale source range_label conclusion updated_at error_text }
    nutrition { state metrics { key label value unit } supplements recommendations source updated_at error_text }
    care_advice { group state items error_text }`,
  'pet/health/medical-records': medicalRecord,
  'pet/health/body-condition': 'score assessed_at range_label conclusion',
} satisfies PromisedTable
